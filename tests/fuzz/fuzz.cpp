// Feeds damaged inputs to the whole compiler, in one process, and looks for crashes and hangs.
//
// fuzz SECONDS FIRST SEED-FILE ...
//
// An input depends on its number and on the seeds alone, so the same call finds the same faults. The
// process that compiles them goes on to the next input wherever the compiler would end; only after a
// finding, or an end in the middle of a module, does a fresh one take its place.

#include <algorithm>
#include <chrono>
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
#include <sanitizer/common_interface_defs.h>
#include <string>
#include <string_view>
#include <sys/mman.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

#include "compiler/core-error.h"
#include "compiler/core.h"
#include "compiler/drv.h"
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

enum : int { CPU_SECONDS = 20 };  // for one input; a sound one takes a hundredth of one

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
};

class DAMAGE {
public:
    DAMAGE(const std::vector<SEED> &seeds, unsigned number) : seeds(seeds), random(number) {}

    size_t below(size_t limit) { return limit ? random() % limit : 0; }

    template<class T, size_t COUNT>
    const T &oneof(const T (&items)[COUNT]) { return items[below(COUNT)]; }

    void apply(std::string &text, bool isbinary) {
        for (size_t steps = 1 + below(6); steps > 0; --steps) {
            if (isbinary) damagebytes(text);
            else damagewords(text);
        }
    }

private:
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
        for (size_t count = 1 + below(4); count > 0 && last < text.size(); --count)
            last = std::min(text.find('\n', last), text.size() - 1) + 1;
        return { first, last - first };
    }

    static std::string part(const std::string &text, RANGE range) { return text.substr(std::min(range.at, text.size()), range.count); }

    const std::string &other() { return seeds[below(seeds.size())].text; }

    std::string repeated(const std::string &text) {
        std::string result;
        for (size_t count = size_t(1) << below(12); count > 0; --count) result += text;
        return result;
    }

    void damagewords(std::string &text) {
        static constexpr std::string_view numbers[] = { "0", "-1", "&h7fffffffffffffff", "-9223372036854775808", "1e400", "65536", "\"\"" };

        const RANGE here = below(2) ? word(text) : lines(text);
        const size_t at  = std::min(here.at, text.size());
        switch (below(9)) {
        case 0: text.erase(at, here.count); break;
        case 1: text.insert(at, part(text, lines(text))); break;
        case 2: text.insert(at, repeated(part(text, here))); break;
        case 3: text.replace(at, here.count, oneof(numbers)); break;
        case 4: {
            const std::string &source = other();
            text.insert(at, part(source, lines(source)));
            break;
        }
        case 5:
        case 6:
        case 7: {
            const std::string &source = other();
            text.replace(at, here.count, part(source, word(source)));
            break;
        }
        default: damagebytes(text); break;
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

// Writes input `number` and returns the command that compiles it.
static std::vector<std::string> makeinput(const std::vector<SEED> &seeds, unsigned number) {
    static const std::vector<std::string> variants[] = {
        {}, {}, { "-exx", "-g" }, { "-lang", "qb" }, { "-lang", "deprecated" }, { "-lang", "zqlite" }, { "-target", "win32" }, { "-pp" }, { "-dll" },
    };
    DAMAGE      damage(seeds, number);
    const SEED &seed = seeds[damage.below(seeds.size())];
    std::string text = seed.text;
    damage.apply(text, isbinary(seed.name));

    const std::string name = "input" + std::filesystem::path(seed.name).extension().string();
    std::ofstream(name, std::ios::binary) << text;

    if (name == "input.rsp") return { "zqc", "@" + name };
    if (isbinary(name)) return { "zqc", "-target", "win64", name };
    std::vector<std::string> command = { "zqc", "-gen", "gcc", "-r" };
    const auto &variant = damage.oneof(variants);
    command.insert(command.end(), variant.begin(), variant.end());
    command.push_back("-i");
    command.push_back(std::filesystem::path(seed.name).parent_path());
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
static void work(const std::vector<SEED> &seeds, PROGRESS &progress, bool (*hastime)()) {
    // What the compiler prints goes into a file of its own, which must not be empty after an error.
    FILE *output = std::tmpfile();
    dup2(fileno(output), STDOUT_FILENO);
    std::signal(SIGPROF, [](int) { std::abort(); });

    for (bool isclean = true; isclean && hastime(); ++progress.number) {
        std::vector<std::string> command = makeinput(seeds, progress.number);
        std::string              shown;
        for (const std::string &argument : command) shown += argument + ' ';
        progress.command[shown.copy(progress.command, sizeof progress.command - 1)] = '\0';

        const int code = compile(command);
        if (code != EXIT_SUCCESS && code != EXIT_FAILURE) complain("unexpected exit code");
        if (code == EXIT_FAILURE && !askedfortool && lseek(STDOUT_FILENO, 0, SEEK_END) == 0) complain("failed without a report");
        if (ftruncate(STDOUT_FILENO, 0) != 0) return;
        lseek(STDOUT_FILENO, 0, SEEK_SET);

        // Options can end the run before there is a module, and a module's #cmdline within it.
        isclean = code == EXIT_SUCCESS || (env.initialised && !env.source);
        if (env.initialised && isclean) CORESHUTDOWN();
        renew(drv);
        renew(env);
        ERRUNMUTE();
    }
}

static std::chrono::steady_clock::time_point deadline;

static std::vector<SEED> readseeds(char **names, int count) {
    std::vector<SEED> seeds;
    for (int i = 0; i < count; ++i) {
        std::ifstream file(names[i], std::ios::binary);
        seeds.push_back({ names[i], { std::istreambuf_iterator<char>(file), {} } });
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
        std::fputs("fuzz SECONDS FIRST SEED-FILE ...\n", stderr);
        return EXIT_FAILURE;
    }
    deadline = std::chrono::steady_clock::now() + std::chrono::seconds(std::atoi(arguments[1]));
    auto hastime = [] { return std::chrono::steady_clock::now() < deadline; };

    const std::vector<SEED> seeds = readseeds(arguments + 3, count - 3);
    const unsigned          first = unsigned(std::atoi(arguments[2]));
    auto *progress = static_cast<PROGRESS *>(mmap(nullptr, sizeof(PROGRESS), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    progress->number = first;

    unsigned findings = 0;
    while (hastime()) {
        const pid_t worker = fork();
        if (worker == 0) {
            work(seeds, *progress, hastime);
            _exit(EXIT_SUCCESS);
        }
        int status = 0;
        waitpid(worker, &status, 0);
        if (status == 0) continue;
        keepfinding(*progress);
        ++findings;
        ++progress->number;
    }
    std::printf("%u inputs, %u findings\n", progress->number - first, findings);
    return findings ? EXIT_FAILURE : EXIT_SUCCESS;
}
