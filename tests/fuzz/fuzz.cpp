// Feeds damaged inputs to the whole compiler, in one process, and looks for crashes and hangs.
//
// fuzz FIRST COUNT SEED-FILE ...
//
// An input depends on its number and on the seeds alone, so the same call finds the same faults. The
// process that compiles them goes on to the next input wherever the compiler would end; only after a
// finding, or an end in the middle of a module, does a fresh one take its place.

#include <algorithm>
#include <csetjmp>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <random>
#include <sstream>
#include <string>
#include <string_view>
#include <sys/mman.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

#include "core/error.h"
#include "driver/drv.h"
#include "driver/pass.h"
#include "host/host.h"

extern "C" {
int   __real_main(int count, char **arguments);
FILE *__real_fopen(const char *name, const char *mode);

const char *__asan_default_options() {
    return "detect_leaks=0:handle_abort=1:allocator_may_return_null=1:max_allocation_size_mb=2000:hard_rss_limit_mb=3000";
}
const char *__ubsan_default_options() { return "print_stacktrace=1"; }
}

// ---- the compiler

enum : int { CPU_SECONDS = 100 };  // for one input; nearly all take a hundredth of one

static std::jmp_buf afterexit;

// Every end of the compiler comes here.
extern "C" [[noreturn]] void __wrap__Exit(int code) { std::longjmp(afterexit, code + 1); }

// A damaged source may name any file, but writes only into this folder.
extern "C" FILE *__wrap_fopen(const char *name, const char *mode) {
    const bool writes = std::strpbrk(mode, "wa+");
    return writes && std::strchr(name, '/') ? nullptr : __real_fopen(name, mode);
}

// No tool is started. What goes wrong from there on is the tool's to report.
static bool askedfortool;

int HOSTRUN(const std::string &, const std::vector<std::string> &, HOSTOUTPUT) {
    askedfortool = true;
    return 0;
}
int HOSTRUNREAD(const std::string &, const std::vector<std::string> &, std::string &output) {
    output.clear();
    return 0;
}
void HOSTBEFOREINTERRUPT(void (*)()) {}
void HOSTHOLDINTERRUPTS(bool) {}

template<class T>
static void renew(T &record) {
    std::destroy_at(&record);
    new (&record) T();
}

static void limitcputime(int seconds) {
    const itimerval limit = { {}, { seconds, 0 } };
    setitimer(ITIMER_PROF, &limit, nullptr);
}

// The compiler's exit code
static int compile(std::vector<std::string> &arguments) {
    std::vector<char *> argv;
    for (std::string &argument : arguments) argv.push_back(argument.data());
    argv.push_back(nullptr);

    askedfortool = false;
    limitcputime(CPU_SECONDS);
    const int end = setjmp(afterexit);
    if (end == 0) __real_main(int(arguments.size()), argv.data());
    limitcputime(0);
    return end - 1;
}

// ---- damage

struct SEED {
    std::string name, text;
    size_t      code;  // of the file's own name
};

// Goes around a word or around lines; deep nesting comes from taking it many times.
struct BRACKETS {
    std::string_view open, close;
};

static constexpr BRACKETS wordbrackets[] = {
    { "(", ")" }, { "{", "}" }, { "[", "]" }, { "-", "" }, { "not ", "" }, { "@", "" }, { "*", "" }, { "\"", "\"" },
    { "cast(integer, ", ")" }, { "iif(1, 2, ", ")" }, { "str(", ")" }, { "type<any ptr>(", ")" }, { "a(", ")" },
};

// Words that mostly stand where the others of their row do: the program stays right, and is a new one.
static const std::vector<std::string_view> rows[] = {
    { "as integer", "as uinteger", "as byte", "as ubyte", "as short", "as ushort", "as long", "as ulong", "as longint", "as ulongint",
      "as boolean", "as single", "as double", "as string", "as string * 5", "as zstring * 9", "as zstring ptr", "as any ptr", "as const integer" },
    { " + ", " - ", " * ", " / ", " \\ ", " mod ", " ^ ", " & ", " and ", " or ", " xor ", " eqv ", " imp ", " shl ", " shr ",
      " = ", " <> ", " < ", " >= ", " andalso ", " orelse " },
    { "byval ", "byref ", "" }, { "dim ", "dim shared ", "static ", "var ", "redim " },
    { "; ", ", ", " " }, { " then ", " then : " },
    { "sub ", "function " }, { "while ", "until " }, { "0", "1", "2", "-1", "300", "1.5", "\"2\"" },
};

static constexpr BRACKETS blocks[] = {
    { "if 1 then\n", "end if\n" }, { "do\n", "loop until 1\n" }, { "for a as integer = 1 to 2\n", "next\n" },
    { "select case 1\ncase 1\n", "end select\n" }, { "scope\n", "end scope\n" }, { "with a\n", "end with\n" },
    { "sub a(b as integer)\n", "end sub\n" }, { "namespace a\n", "end namespace\n" }, { "type a\n", "end type\n" },
    { "union\n", "end union\n" }, { "enum a\n", "end enum\n" },
    { "extern \"c++\"\n", "end extern\n" }, { "asm\n", "end asm\n" },
    { "#if 1\n", "#endif\n" }, { "#macro a(b...)\n", "#endmacro\na(1)\n" }, { "/'", "'/" },
};

class DAMAGE {
public:
    DAMAGE(const std::vector<SEED> &seeds, unsigned number) : seeds(seeds), random(number) {}

    size_t below(size_t limit) { return limit ? random() % limit : 0; }

    template<class T, size_t COUNT>
    const T &oneof(const T (&items)[COUNT]) { return items[below(COUNT)]; }

    // A new seed takes its part of the inputs and leaves all others as they are.
    const SEED &anyseed() {
        constexpr size_t MIX = 0x9e3779b97f4a7c15;
        const size_t     draw = random();
        return *std::min_element(seeds.begin(), seeds.end(), [=](const SEED &a, const SEED &b) {
            return (a.code ^ draw) * MIX < (b.code ^ draw) * MIX;
        });
    }

    // Often a single change: what else is right takes the compiler to its last steps.
    void apply(std::string &text, bool isbinary) {
        do {
            if (isbinary || below(30) == 0) damagebytes(text);
            else if (below(2)) exchangewords(text);
            else if (below(2)) damagewords(text);
            else damagelines(text);
        } while (below(2));
    }

private:
    enum : size_t { LARGEST_REPEAT = 20000 };  // characters

    struct RANGE {
        size_t at, count;
    };

    // A word, or a single other character
    RANGE word(std::string_view text) {
        size_t first = below(text.size()), last = first;
        auto   isword = [&](size_t i) { return i < text.size() && (std::isalnum(uint8_t(text[i])) || text[i] == '_'); };
        while (isword(first) && first > 0 && isword(first - 1)) --first;
        while (isword(last)) ++last;
        return { first, std::max<size_t>(last - first, 1) };
    }

    // Some lines, with their ends
    RANGE lines(std::string_view text) {
        const size_t at    = below(text.size());
        const size_t first = at ? text.rfind('\n', at - 1) + 1 : 0;
        size_t       last  = first;
        for (size_t count = 1 + below(below(4) ? 3 : 30); count > 0 && last < text.size(); --count)
            last = std::min(text.find('\n', last), text.size() - 1) + 1;
        return { first, last - first };
    }

    static std::string part(const std::string &text, RANGE range) {
        return text.substr(std::min(range.at, text.size()), range.count);
    }

    const std::string &other() { return anyseed().text; }

    size_t often(size_t length) { return std::min(size_t(1) << below(15), LARGEST_REPEAT / (length + 1)) + 1; }

    static std::string repeated(std::string_view text, size_t count) {
        std::string result;
        for (; count > 0; --count) result += text;
        return result;
    }

    std::string nested(const BRACKETS &brackets, const std::string &inside) {
        const size_t count = below(2) ? 1 : often(brackets.open.size() + brackets.close.size());
        return repeated(brackets.open, count) + inside + repeated(brackets.close, count);
    }

    // What follows the same word elsewhere, some characters or the rest of the line: other types after AS, other
    // members after a dot, other arguments of a function.
    void continueasother(std::string &text, RANGE here) {
        const std::string &source = other();
        const std::string  same   = part(text, here);
        size_t             from   = source.find(same, below(source.size()));
        if (from == source.npos) from = source.find(same);
        if (from == source.npos) return;
        from += same.size();
        const size_t at = here.at + same.size();
        const size_t longest = below(2) ? source.npos : 1 + below(20);
        auto rest = [&](const std::string &line, size_t first) {
            return std::min(std::min(line.find('\n', first), line.size()) - first, longest);
        };
        text.replace(at, rest(text, at), source, from, rest(source, from));
    }

    void exchangewords(std::string &text) {
        const std::vector<std::string_view> &row = oneof(rows);
        const size_t from = below(text.size());
        size_t       at = text.npos;
        std::string_view present;
        for (std::string_view word : row) {
            const size_t found = word.empty() ? text.npos : text.find(word, from);
            if (found < at) at = found, present = word;
        }
        if (at != text.npos) text.replace(at, present.size(), row[below(row.size())]);
    }

    void damagewords(std::string &text) {
        static constexpr std::string_view numbers[] = {
            "0", "-1", "&h7fffffffffffffff", "-9223372036854775808", "1e400", "65536", "\"\""
        };

        if (text.empty()) return;
        const RANGE here = word(text);
        switch (below(8)) {
        case 0: text.erase(here.at, here.count); break;
        case 1: text.insert(here.at, repeated(part(text, here) + ' ', often(here.count))); break;
        case 2: text.replace(here.at, here.count, oneof(numbers)); break;
        case 3: text.replace(here.at, here.count, nested(oneof(wordbrackets), part(text, here))); break;
        case 4: {
            const std::string &source = other();
            text.replace(here.at, here.count, part(source, word(source)));
            break;
        }
        case 5: text.replace(here.at, here.count, part(text, word(text))); break;
        default: continueasother(text, here); break;
        }
    }

    void damagelines(std::string &text) {
        if (text.empty()) return;
        const RANGE here = lines(text);
        switch (below(6)) {
        case 0: text.erase(here.at, here.count); break;
        case 1: text.insert(here.at, part(text, lines(text))); break;
        case 2: text.insert(here.at, repeated(part(text, here), often(here.count))); break;
        case 3: text.replace(here.at, here.count, nested(oneof(blocks), part(text, here))); break;
        default: {
            const std::string &source = other();
            text.insert(here.at, part(source, lines(source)));
            break;
        }
        }
    }

    void damagebytes(std::string &text) {
        static constexpr uint32_t fields[] = { 0, 1, 0x7fffffff, 0x80000000, 0xffffffff, 0xfffffff0, 0x10000 };

        const size_t at = below(text.size());
        switch (below(5)) {
        case 0: text.erase(at); break;
        case 1: text.erase(at, below(16)); break;
        case 2: text.insert(at, 1, char(below(256))); break;
        case 3: {
            const uint32_t value = oneof(fields);
            text.replace(at, sizeof value, reinterpret_cast<const char *>(&value), sizeof value);
            break;
        }
        default:
            if (at < text.size()) text[at] = char(below(256));
            break;
        }
    }

    const std::vector<SEED> &seeds;
    std::mt19937_64          random;
};

// ---- inputs

static bool isbinary(std::string_view name) { return name.ends_with(".o") || name.ends_with(".a"); }

// Most inputs take some of these.
static const std::vector<std::string> options[] = {
    { "-exx" }, { "-exx" }, { "-e" }, { "-g" }, { "-g" }, { "-profile" },
    { "-mt" }, { "-pic" }, { "-export" }, { "-nolib", "m" },
    { "-lang", "qb" }, { "-lang", "qb" }, { "-lang", "deprecated" }, { "-lang", "zqlite" }, { "-forcelang", "zq" },
    { "-target", "win32" }, { "-target", "win64" }, { "-target", "linux-x86" },
    { "-target", "js-asmjs" }, { "-target", "darwin" },
    { "-O", "2" }, { "-vec", "2" }, { "-fpu", "sse" }, { "-asm", "intel" },
    { "-w", "all" }, { "-w", "pedantic" }, { "-maxerr", "inf" },
    { "-dll" }, { "-lib" }, { "-pp" }, { "-showincludes" },
    { "-d", "a=1+" }, { "-z", "gosub-setjmp" }, { "-z", "valist-as-ptr" },
};

// The code generators take turns. One that is made for a processor brings its target along.
static const std::vector<std::string> generators[] = {
    { "-gen", "gcc" }, { "-gen", "llvm" }, { "-gen", "gas64", "-target", "linux-x86_64" },
    { "-gen", "gas", "-target", "linux-x86" },
};

// What the test runner gives the seed: "' zqc: -lang qb" in one of its first lines
static void addsettings(std::vector<std::string> &command, const std::string &text) {
    constexpr std::string_view MARK = "' zqc: ";
    const size_t mark = text.find(MARK);
    if (mark == text.npos) return;
    std::istringstream words(text.substr(mark + MARK.size(), text.find('\n', mark) - mark - MARK.size()));
    for (std::string word; words >> word;) command.push_back(word);
}

// Writes input `number` and returns the command that compiles it.
static std::vector<std::string> makeinput(const std::vector<SEED> &seeds, unsigned number) {
    DAMAGE      damage(seeds, number);
    const SEED &seed = damage.anyseed();
    std::string text = seed.text;
    damage.apply(text, isbinary(seed.name));

    const std::string name = "input" + std::filesystem::path(seed.name).extension().string();
    std::ofstream(name, std::ios::binary) << text;

    if (name == "input.rsp") return { "zqc", "@" + name };
    if (isbinary(name)) return { "zqc", "-target", "win64", name };
    std::vector<std::string> command = { "zqc", "-r", "-i", std::filesystem::path(seed.name).parent_path() };
    addsettings(command, seed.text);
    while (damage.below(3)) {
        const std::vector<std::string> &option = damage.oneof(options);
        command.insert(command.end(), option.begin(), option.end());
    }
    const std::vector<std::string> &generator = generators[number % std::size(generators)];
    command.insert(command.end(), generator.begin(), generator.end());
    command.push_back(name);
    return command;
}

// ---- runs

struct PROGRESS {
    unsigned number;
    char     command[256];
};

[[noreturn]] static void complain(const char *what) {
    std::fprintf(stderr, "%s\n", what);
    _exit(EXIT_FAILURE);
}

// Compiles one input after the other; returns when only a fresh process can go on.
static void work(const std::vector<SEED> &seeds, PROGRESS &progress, unsigned end) {
    // What the compiler prints goes into a file of its own, which must not be empty after an error.
    FILE *output = std::tmpfile();
    dup2(fileno(output), STDOUT_FILENO);
    std::signal(SIGPROF, [](int) { std::abort(); });

    for (bool isclean = true; isclean && progress.number < end; ++progress.number) {
        std::vector<std::string> command = makeinput(seeds, progress.number);
        std::string              shown;
        for (const std::string &argument : command) shown += argument + ' ';
        progress.command[shown.copy(progress.command, sizeof progress.command - 1)] = '\0';

        const int code = compile(command);
        if (code != EXIT_SUCCESS && code != EXIT_FAILURE) complain("unexpected exit code");
        if (code == EXIT_FAILURE && !askedfortool && lseek(STDOUT_FILENO, 0, SEEK_END) == 0)
            complain("failed without a report");
        if (ftruncate(STDOUT_FILENO, 0) != 0) return;
        lseek(STDOUT_FILENO, 0, SEEK_SET);

        // Options can end the run before there is a module, and a module's #cmdline within it.
        isclean = code == EXIT_SUCCESS || (env.initialised && !env.file.stream);
        if (env.initialised && isclean) CORESHUTDOWN();
        renew(drv);
        renew(env);
        ERRUNMUTE();
    }
}

static std::vector<SEED> readseeds(char **names, int count) {
    std::vector<SEED> seeds;
    for (int i = 0; i < count; ++i) {
        std::ifstream file(names[i], std::ios::binary);
        const size_t  code = std::hash<std::string>()(std::filesystem::path(names[i]).filename());
        seeds.push_back({ names[i], { std::istreambuf_iterator<char>(file), {} }, code });
    }
    return seeds;
}

// Keeps the input that a process ended on.
static void keepfinding(const PROGRESS &progress) {
    for (const char *extension : { ".bas", ".rsp", ".o", ".a" }) {
        const std::string name = std::string("input") + extension;
        if (!std::strstr(progress.command, name.c_str())) continue;
        const std::string kept = "finding-" + std::to_string(progress.number) + extension;
        std::filesystem::copy_file(name, kept, std::filesystem::copy_options::overwrite_existing);
        std::fprintf(stderr, "\nInput %u, kept as %s: %s\n\n", progress.number, kept.c_str(), progress.command);
    }
}

extern "C" int __wrap_main(int count, char **arguments) {
    if (count < 4) {
        std::fputs("fuzz FIRST COUNT SEED-FILE ...\n", stderr);
        return EXIT_FAILURE;
    }
    const unsigned          first = unsigned(std::atoi(arguments[1])), end = first + unsigned(std::atoi(arguments[2]));
    const std::vector<SEED> seeds = readseeds(arguments + 3, count - 3);
    void *shared = mmap(nullptr, sizeof(PROGRESS), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto *progress = static_cast<PROGRESS *>(shared);
    progress->number = first;

    unsigned findings = 0;
    while (progress->number < end) {
        const pid_t worker = fork();
        if (worker == 0) {
            work(seeds, *progress, end);
            _exit(EXIT_SUCCESS);
        }
        int status = 0;
        waitpid(worker, &status, 0);
        if (status == 0) continue;
        keepfinding(*progress);
        ++findings;
        ++progress->number;
    }
    std::printf("%u inputs, %u findings\n", end - first, findings);
    return findings ? EXIT_FAILURE : EXIT_SUCCESS;
}
