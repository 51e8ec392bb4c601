// How arguments and results travel: as C's do, so that libraries and the objects of other code generators agree.

#include "backend/llvm/llvm.h"

#include <algorithm>

#include "backend/llvm/arm.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/struct.h"

// Decides how each argument and result crosses a call, and writes definitions, declarations and
// calls by the same decision so that they agree. The result is settled first; then one
// ARGREGISTERS goes through the parameters in passing order and gives a PASSAGE for each, which
// can depend on the registers that earlier ones have left. Signatures, parameter lists and calls
// must therefore make the same walk, each with a fresh ARGREGISTERS. Calls take their arguments
// from the tail of the shared queue. The last part steps through variadic lists with plain loads
// and stores.
static bool isx86() { return CORECPUFAMILY() == FAMILY_X86; }
// 0 outside 32-bit x86, which switches off the counting of `words` there.
static int  argumentregisters(const SYMBOLREC *proc) { return isx86() ? SYMBPROCARGREGISTERS(proc) : 0; }
static bool issystemv64() { return CORECPUFAMILY() == FAMILY_X86_64 && !(env.targetbits & TARGET_WINDOWSCALLS); }
static bool iswindows64() { return CORECPUFAMILY() == FAMILY_X86_64 && (env.targetbits & TARGET_WINDOWSCALLS); }

// ---- one value

namespace {
// For a result, COPY means that the caller passes the address of a place for it and the procedure
// itself returns void.
enum class TRAVEL : uint8_t {
    VALUE,    // as it is
    WORDS,    // a short structure, as one or two numbers
    COPY,     // a structure among the arguments on the stack. Where it uses a register up all the same, a second
              // argument without a meaning keeps LLVM from giving that to the next one
    POINTER,  // a structure that the caller has copied, or a variadic list, which is none
};

// The texts are pasted together as they are: `attributes` begins with a blank, `extension` ends
// with one. A structure of 12 bytes in two 8-byte registers has a length of 12 and a room of 16.
struct PASSAGE {
    TRAVEL           how;
    std::string      type;             // of WORDS: the first one's
    std::string      second;           // of WORDS, or the argument without a meaning; or empty
    std::string      attributes;
    std::string_view extension = {};   // "signext ", that the caller adds: not all do. Of a result: the procedure
    int64_t          length = 0;       // of a structure
    int64_t          room = 0;         // of WORDS: what the registers hold, which can be more
};
}

// The first type is read before the count is looked at, so `regs.count` must be at least 1. An
// 8-byte integer and a double give "i64" with "double" as the second, and a room of 16.
static PASSAGE inwords(const STRUCTREGS &regs, int64_t length) {
    PASSAGE passage = { TRAVEL::WORDS, LLVMTYPETEXT(regs.types[0]), {}, {},
                        {}, length, DTYPEROWOF(regs.types[0]).size };
    if( regs.count == 1 ) return passage;
    passage.second = LLVMTYPETEXT(regs.types[1]);
    passage.room += DTYPEROWOF(regs.types[1]).size;
    return passage;
}

// An array such as "[2 x i64]" is one LLVM value, so `second` stays empty however many words there
// are.
static PASSAGE inwords(const LLVMARMWORDS &words, int64_t length) {
    return { TRAVEL::WORDS, words.type, {}, {}, {}, length, words.room };
}

static std::string memoryattribute(std::string_view name, const std::string &type, int align = env.pointersize) {
    return " " + std::string(name) + "(" + type + ") align " + std::to_string(align);
}

// What a register holds beside a short number
static std::string_view extensionof(DTYPE type) {
    const DTYPEROW &row = DTYPEROWOF(type);
    // A signed 16-bit -1 fills its 32 bits as FFFFFFFF, an unsigned 65535 as 0000FFFF. Reals and
    // numbers of 4 bytes or more need nothing.
    if( row.cls == DTCLASS_FLOAT || row.size >= 4 ) return "";
    return row.issigned ? "signext " : "zeroext ";
}

namespace {
// The registers that the arguments so far have left
class ARGREGISTERS {
    // `next` takes these down on other targets as well, but they are read for a decision just in
    // `take`, which runs for System V alone.
    int integers = 6, reals = 8;  // of x86_64 Linux
    int words;                    // of FASTCALL and THISCALL, on 32 bits
    bool resultisapart;           // with "sret" its address goes where C++ compilers pass it

    // All or nothing: a structure is not split between registers and the stack. If it wants two
    // integer registers and one is left, nothing is taken, and a later number can still have that
    // one. A count of 0 marks a structure that belongs in memory.
    bool take(const STRUCTREGS &regs) {
        int wantedreals = 0;
        for( int i = 0; i < regs.count; i++ ) wantedreals += regs.types[i] == DT_DOUBLE;
        const int wantedintegers = regs.count - wantedreals;
        if( regs.count == 0 || wantedintegers > integers || wantedreals > reals ) return false;
        integers -= wantedintegers;
        reals -= wantedreals;
        return true;
    }

    static PASSAGE armstructure(const SYMBOLREC *udt, int64_t length) {
        // No registers are counted here: LLVM hands them out itself from the types.
        const LLVMARMWORDS words = LLVMARMARGUMENT(udt);
        if( !words.type.empty() ) return inwords(words, length);
        if( CORETARGET64BIT() ) return { TRAVEL::POINTER, "ptr", {}, {}, {}, length };
        // At least a word, and more where the structure itself asks for more.
        const int align = std::max(SYMBPLACEALIGNMENT(DT_STRUCT, udt), env.pointersize);
        return { TRAVEL::COPY, "ptr", {}, memoryattribute("byval", LLVMBYTES(length), align), {}, length };
    }

    PASSAGE structure(DTYPE type, SYMBOLREC *subtype) {
        const int64_t     length = SYMBCALCLEN(type, subtype);
        const std::string bytes = LLVMBYTES(length);
        if( SYMBISLISTRECORD(type, subtype) ) {
            // Called for its counting: the list goes as a pointer and uses up a register like one.
            next(DT_ANYPTR, nullptr);
            return { TRAVEL::POINTER, "ptr", {}, {}, {}, length };
        }
        if( LLVMISARM() ) return armstructure(subtype, length);
        const STRUCTREGS regs = SYMBSTRUCTARGREGS(subtype);
        // On System V the words must also fit into the registers that are left; elsewhere their
        // count alone decides.
        if( issystemv64() ? take(regs) : regs.count > 0 ) return inwords(regs, length);
        if( iswindows64() ) return { TRAVEL::POINTER, "ptr", {}, {}, {}, length };
        // The structure lies on the stack but still uses up a register for each of its words,
        // unless it counts as a real. With two registers left, one of 4 bytes leaves one, and the
        // filler occupies the register that LLVM would otherwise give to the next argument. One of
        // 8 bytes leaves none; no filler is needed then, as `next` marks nothing more as "inreg".
        const int64_t counted = SYMBSTRUCTISREAL(subtype) ? 0 : length;
        const int     left = std::max(words - int((counted + env.pointersize - 1) / env.pointersize), 0);
        const char *const filler = left > 0 && left < words ? "i32" : "";
        words = left;
        return { TRAVEL::COPY, "ptr", filler, memoryattribute("byval", bytes), {}, length };
    }

public:
    ARGREGISTERS(const SYMBOLREC *proc, const PASSAGE &result)
        : words(argumentregisters(proc)), resultisapart(SYMBPROCRESULTISAPART(proc)) {
        // The address of the result's place comes before the parameters and uses up a register of
        // its own. The passage is dropped, since `resultof` has already described it.
        if( result.how == TRAVEL::COPY ) next(DT_ANYPTR, nullptr);
    }

    PASSAGE hiddenresult() {
        PASSAGE passage = next(DT_ANYPTR, nullptr);
        if( resultisapart ) passage.attributes += " sret(i8)";
        return passage;
    }

    PASSAGE next(DTYPE type, SYMBOLREC *subtype) {
        if( LLVMISMEMORY(type) ) return structure(type, subtype);
        const DTYPEROW &row = DTYPEROWOF(type);
        const bool      isreal = row.cls == DTCLASS_FLOAT;
        PASSAGE         passage = { TRAVEL::VALUE, LLVMTYPETEXT(type), {}, {}, extensionof(type) };
        // Reals leave these registers alone. An integer of 8 bytes goes to the stack and closes
        // them for what follows: of two registers, a 4-byte number takes one, an 8-byte number
        // then sets the count to 0, and a further 4-byte number goes to the stack.
        if( !isreal && words > 0 ) {
            if( row.size <= 4 ) passage.attributes = " inreg";
            words = row.size <= 4 ? words - 1 : 0;
        }
        int &left = isreal ? reals : integers;
        if( left > 0 ) left--;
        return passage;
    }
};
}

// ---- results

static PASSAGE resultof(SYMBOLREC *proc) {
    const DTYPE type = proc->proc.realtype;
    // The type "void" also stands for a result that is written through a hidden pointer; that
    // pointer is then among the arguments.
    if( DTYPEISNONE(type) || type == DT_ANY || SYMBPROCRESULTISAPART(proc) ) return { TRAVEL::VALUE, "void", {}, {} };
    if( !LLVMISMEMORY(type) ) {
        PASSAGE passage = { TRAVEL::VALUE, LLVMTYPETEXT(type), {}, {} };
        if( CORECPUFAMILY() == FAMILY_ARM ) passage.extension = extensionof(type);  // C's callers rely on it
        return passage;
    }

    const int64_t length = SYMBCALCLEN(type, proc->proc.realsubtype);
    if( LLVMISARM() ) {
        const LLVMARMWORDS words = LLVMARMRESULT(proc->proc.realsubtype);
        if( !words.type.empty() ) return inwords(words, length);
    } else {
        const STRUCTREGS regs = SYMBSTRUCTRESULTREGS(proc->proc.realsubtype);
        if( regs.count > 0 ) return inwords(regs, length);
    }
    // With register arguments the place's address travels in the first register, which the
    // constructor of ARGREGISTERS counts as taken.
    const std::string bytes = LLVMBYTES(length), place = argumentregisters(proc) > 0 ? " inreg" : "";
    return { TRAVEL::COPY, "ptr", {}, memoryattribute("sret", bytes) + place, {}, length };
}

// "i64", "{ i64, double }", or "void" where the result has a place among the arguments
static std::string resulttype(const PASSAGE &result) {
    if( result.how == TRAVEL::COPY ) return "void";
    if( result.second.empty() ) return std::string(result.extension) + result.type;
    return "{ " + result.type + ", " + result.second + " }";
}

// ---- short structures as words

constexpr int64_t WORD_BYTES = 8;

// An alignment of 1 promises LLVM nothing, as a structure may lie at an address that is not a
// multiple of 8.
static std::string wordplace(const std::string &address, int64_t ofs) {
    return "ptr " + LLVMMOVED(address, std::to_string(ofs)) + ", align 1";
}

static std::string storewords(const PASSAGE &passage, const std::string &first, const std::string &second) {
    // The second word stands at byte 8 whatever the size of the first, so the sum of sizes can
    // fall short: 4 and 8 bytes add up to 12 but reach byte 16. The caller gets the address and
    // copies just the structure's length from it.
    const std::string room = LLVMTEMPORARY(std::max(passage.room, 2 * WORD_BYTES));
    LLVMWRITELINE("store " + passage.type + " " + first + ", " + wordplace(room, 0));
    if( !passage.second.empty() )
        LLVMWRITELINE("store " + passage.second + " " + second + ", " + wordplace(room, WORD_BYTES));
    return room;
}

namespace {
struct WORDPAIR {
    std::string first, second;
};
}

static WORDPAIR loadwords(const PASSAGE &passage, std::string address) {
    // Loading whole registers from a shorter structure would read past its end. One of 12 bytes
    // that travels as two i64 is first copied into 16 bytes of its own; the last 4 carry no
    // meaning.
    if( passage.length < passage.room ) {
        const std::string room = LLVMTEMPORARY(std::max(passage.room, 2 * WORD_BYTES));
        LLVMCOPY(room, address, passage.length);
        address = room;
    }
    WORDPAIR words;
    words.first = LLVMINSTRUCTION("load " + passage.type + ", " + wordplace(address, 0));
    if( !passage.second.empty() )
        words.second = LLVMINSTRUCTION("load " + passage.second + ", " + wordplace(address, WORD_BYTES));
    return words;
}

// ---- signatures

static std::string_view conventionof(const SYMBOLREC *proc) {
    if( !isx86() ) return "";
    switch( proc->proc.conv ) {
    // PASCAL shares the convention because there, too, the procedure clears the stack. Its
    // opposite order comes from `foreachparam`.
    case CALLCONV_STDCALL: case CALLCONV_STDCALLMS: case CALLCONV_PASCAL: return "x86_stdcallcc ";
    case CALLCONV_THISCALL:  // LLVM's own passes another argument in the register than C compilers do
    case CALLCONV_FASTCALL: return "x86_fastcallcc ";
    default: return "";
    }
}

static void addtolist(std::string &list, std::string_view entry) {
    if( !list.empty() ) list += ", ";
    list += entry;
}

// In the order in which they are passed
template<class VISIT>
static void foreachparam(const SYMBOLREC *proc, VISIT visit) {
    // LLVM pushes the last entry of a list first, while PASCAL pushes the first parameter first.
    // So the parameters a, b are listed as b, a.
    const bool ispascal = proc->proc.conv == CALLCONV_PASCAL;
    for( SYMBOLREC *param = ispascal ? proc->proc.params.tail : proc->proc.params.head; param;
         param = ispascal ? param->prev : param->next )
        visit(param);
}

static PASSAGE passageof(const SYMBOLREC *param, ARGREGISTERS &registers) {
    const auto [type, subtype] = SYMBPARAMPASSEDTYPE(param);
    return registers.next(type, subtype);
}

// Must list the same types in the same order as LLVMPARAMS and the calls do, fillers included.
LLVMSIGNATURE LLVMSIGNATUREOF(SYMBOLREC *proc) {
    const PASSAGE result = resultof(proc);
    ARGREGISTERS  registers(proc, result);
    std::string   params;
    // The address of the result is counted once either way: the constructor has done it for COPY,
    // `hiddenresult` does it for itself.
    if( result.how == TRAVEL::COPY ) params = result.type;
    else if( SYMBPROCHASHIDDENRESULT(proc) ) params = registers.hiddenresult().type;
    foreachparam(proc, [&](const SYMBOLREC *param) {
        if( param->param.mode == PARAMMODE_VARARG ) return addtolist(params, "...");
        const PASSAGE passage = passageof(param, registers);
        addtolist(params, passage.type);
        if( !passage.second.empty() ) addtolist(params, passage.second);
    });
    return { std::string(conventionof(proc)), resulttype(result), "(" + params + ")" };
}

// ---- names of procedures

// Two declarations may give one name different parameters: each call has those of its own.
static LLVMPROC &known(SYMBOLREC *proc) {
    // An existing entry is left alone, so the first use of a name fixes the signature it is
    // declared with. `procorder` keeps the declarations in the order of first use.
    const auto [entry, isnew] = llvm.procs.try_emplace(SYMBEMITNAME(proc));
    if( isnew ) {
        entry->second.signature = LLVMSIGNATUREOF(proc);
        llvm.procorder.push_back(entry->first);
    }
    return entry->second;
}

std::string LLVMPROCADDRESS(SYMBOLREC *proc) {
    // Registers the name, so that LLVMDECLAREPROCS declares it unless a definition turns up.
    known(proc);
    return LLVMNAME(proc);
}

std::string LLVMDEFINEPROC(SYMBOLREC *proc) {
    // LLVM rejects a name that is both declared and defined; the flag keeps the declaration away.
    known(proc).isdefined = true;
    return LLVMNAME(proc);
}

// Behind its call, the variables are what they were at the first return: LLVM may not use their room in between.
static bool returnstwice(std::string_view name) {
    // "__sigsetjmp" is compared as "sigsetjmp". A name without any other character gives npos,
    // which `min` turns into its length, leaving an empty text.
    name.remove_prefix(std::min(name.find_first_not_of('_'), name.size()));
    return name == "setjmp" || name == "sigsetjmp" || name == "vfork" || name == "getcontext";
}

// A library and its program must see one address of a procedure, so the program may not take it for its own. On 32 bits
// llc does so all the same.
void LLVMDECLAREPROCS() {
    // Has to run after the module's last procedure: one that was called early may be defined much
    // later.
    const bool islinux64 = CORETARGETELF() && CORETARGET64BIT();
    const std::string_view locality = COREOPTIONGET(OPT_PIC) || islinux64 ? "" : "dso_local ";
    for( const std::string_view name : llvm.procorder ) {
        const LLVMPROC &proc = llvm.procs[name];
        if( proc.isdefined ) continue;
        // The leading \01 tells LLVM to take the name as it is, without the prefix that some
        // platforms add.
        std::string text = "declare ";
        text.append(locality).append(proc.signature.convention).append(proc.signature.result).append(" @\"\\01");
        LLVMESCAPE(text, name);
        text.append("\"").append(proc.signature.params);
        IRWRITE(text + (returnstwice(name) ? " returns_twice\r\n" : "\r\n"));
    }
}

// ---- inside a procedure

static std::string valuename(const std::string &variable, std::string_view suffix) {
    // The name ends in a quote, which has to stay last: %"X.3" becomes %"X.3$".
    return variable.substr(0, variable.size() - 1) + std::string(suffix) + "\"";
}

// Assembly finds variables in the procedure's own frame only.
static bool iscopied(const SYMBOLREC *var) {
    // A naked procedure has no frame to copy into, and a variadic list comes as a pointer to the
    // caller's own.
    return (llvm.proc->proc.ext->flags & PROCEXT_ASSEMBLY) && !(llvm.proc->pattrib & PATTR_NAKED)
           && !SYMBISLISTRECORD(var->type, var->subtype);
}

// Gives the parameter's text, and writes what stores it.
static std::string receive(SYMBOLREC *var, const PASSAGE &passage) {
    LLVMNOTE("paramvar", var);
    // The variable's own name stands for its storage, so a value that arrives in a register needs
    // another: %"X.3$" is stored to %"X.3".
    const std::string name = LLVMNAME(var), first = valuename(name, "$"), second = valuename(name, "$2");
    if( passage.how == TRAVEL::COPY || passage.how == TRAVEL::POINTER ) {
        if( iscopied(var) ) LLVMCOPY(LLVMADDRESS(var), first, passage.length);
        else var->stats |= STAT_EMITTED;  // the storage comes with the call
        const std::string text = passage.type + passage.attributes + " " + (iscopied(var) ? first : name);
        // The filler is a parameter here as well, and needs the same "inreg" as in the call, or
        // the later parameters would be looked for in the wrong registers.
        return passage.second.empty() ? text : text + ", " + passage.second + " inreg " + second;
    }
    if( passage.how == TRAVEL::WORDS ) {
        // The registers can hold more than the variable does, so they are stored to a temporary
        // first and just the structure's length is copied.
        LLVMCOPY(LLVMADDRESS(var), storewords(passage, first, second), passage.length);
        return passage.type + " " + first + (passage.second.empty() ? "" : ", " + passage.second + " " + second);
    }
    LLVMWRITELINE("store " + passage.type + " " + first + ", ptr " + LLVMADDRESS(var));
    // The extension is left out on purpose: LLVM may not rely on it, since not all callers extend.
    return passage.type + passage.attributes + " " + first;
}

static const char *const RESULT_NAME = "%\".result\"";

std::string LLVMPARAMS(SYMBOLREC *proc) {
    // Besides giving the text, this writes the lines that store the parameters, so it has to be
    // called where such lines may go into the procedure.
    const PASSAGE result = resultof(proc);
    ARGREGISTERS  registers(proc, result);
    std::string   text;
    if( result.how == TRAVEL::COPY ) text = result.type + result.attributes + " " + RESULT_NAME;
    else if( SYMBPROCHASHIDDENRESULT(proc) ) text = receive(SYMBGETRESULTVAR(proc), registers.hiddenresult());
    foreachparam(proc, [&](SYMBOLREC *param) {
        if( param->param.mode == PARAMMODE_VARARG ) return addtolist(text, "...");
        // Asked for before looking at the variable: a parameter without one uses up its registers
        // all the same.
        const PASSAGE passage = passageof(param, registers);
        if( param->param.var ) addtolist(text, receive(param->param.var, passage));
        else addtolist(text, passage.type + passage.attributes);
    });
    return "(" + text + ")";
}

void LLVMWRITERESULT(VREGREC *source) {
    const PASSAGE result = resultof(llvm.proc);
    // A result with COPY has the type "ptr" and passes by this line; it is copied to its place
    // below.
    if( result.type == "void" ) return LLVMTERMINATE("ret void");
    if( result.how == TRAVEL::VALUE ) {
        // The source's sign decides how a shorter number is widened to the result's type.
        const bool issigned = DTYPEROWOF(source->type).issigned;
        return LLVMTERMINATE("ret " + result.type + " "
                             + LLVMCAST(LLVMLOADVREG(source), LLVMTYPETEXT(source->type), result.type, issigned));
    }
    const std::string address = LLVMVREGADDRESS(source);
    if( result.how == TRAVEL::COPY ) {
        LLVMCOPY(RESULT_NAME, address, result.length);
        return LLVMTERMINATE("ret void");
    }
    const WORDPAIR words = loadwords(result, address);
    if( result.second.empty() ) return LLVMTERMINATE("ret " + result.type + " " + words.first);
    const std::string type = resulttype(result);
    const std::string first = result.type + " " + words.first, second = result.second + " " + words.second;
    // LLVM returns one value, so the two words are put into a pair one after the other, beginning
    // with an undefined one: "ret { i64, double } %pair".
    const std::string half = LLVMINSTRUCTION("insertvalue " + type + " undef, " + first + ", 0");
    const std::string both = LLVMINSTRUCTION("insertvalue " + type + " " + half + ", " + second + ", 1");
    LLVMTERMINATE("ret " + type + " " + both);
}

// ---- calls

// C widens what goes to "..."
static DTYPE variadictype(DTYPE type) {
    // A SINGLE becomes a DOUBLE, and an integer of 1 or 2 bytes one of 4; pointers, structures and
    // larger integers stay. The cast in `addarg` goes by the sign of the original type, so an
    // unsigned byte of 200 remains 200.
    const DTYPEROW &row = DTYPEROWOF(type);
    if( row.cls == DTCLASS_FLOAT ) return DT_DOUBLE;
    return row.cls == DTCLASS_INTEGER && row.size < 4 ? DTYPE(DT_LONG) : type;
}

static void addarg(std::string &args, const IRARGREC &arg, ARGREGISTERS &registers) {
    VREGREC   *vreg = arg.vreg;
    LLVMNOTEARG(vreg);
    // An argument for "..." has no declared type to follow, so its own, widened, is used.
    const bool isnamed = arg.param && arg.param->param.mode != PARAMMODE_VARARG;
    const auto [type, subtype] = isnamed ? SYMBPARAMPASSEDTYPE(arg.param)
                                         : FULLTYPE{ variadictype(vreg->type), vreg->subtype };

    // A null parameter marks the hidden result pointer in the queue.
    const PASSAGE passage = arg.param ? registers.next(type, subtype) : registers.hiddenresult();
    if( passage.how == TRAVEL::VALUE ) {
        const std::string value = LLVMCAST(LLVMLOADVREG(vreg), LLVMTYPETEXT(vreg->type),
                                           passage.type, DTYPEROWOF(vreg->type).issigned);
        return addtolist(args, passage.type + " " + std::string(passage.extension) + passage.attributes + " " + value);
    }
    std::string address = LLVMVREGADDRESS(vreg);
    if( passage.how == TRAVEL::WORDS ) {
        const WORDPAIR words = loadwords(passage, address);
        addtolist(args, passage.type + " " + words.first);
        if( !passage.second.empty() ) addtolist(args, passage.second + " " + words.second);
        return;
    }
    // The procedure may write to what it gets, so it receives a copy and the caller's structure
    // keeps its value. A variadic list is the exception: it goes by its own address, and steps
    // taken in the procedure move the caller's list.
    if( passage.how == TRAVEL::POINTER && !SYMBISLISTRECORD(type, subtype) ) {
        const std::string copy = LLVMTEMPORARY(passage.length);
        LLVMCOPY(copy, address, passage.length);
        address = copy;
    }
    addtolist(args, passage.type + passage.attributes + " " + address);
    if( !passage.second.empty() ) addtolist(args, passage.second + " inreg undef");
}

// The queue holds this call's arguments at its end, the first parameter last.
static void takeargs(std::string &args, int level, ARGREGISTERS &registers) {
    // Stops at the first argument of another level, so in f(a, g(b)) the call of g leaves alone
    // what already waits for f. The neighbour is read before the node is dropped.
    for( IRARGREC *arg = LISTLASTNODE(irvregs.args), *next; arg && arg->level == level; arg = next ) {
        addarg(args, *arg, registers);
        next = LISTPREVNODE(arg);
        LISTDROPNODE(irvregs.args, arg);
    }
}

static void writecall(const std::string &callee, SYMBOLREC *proc, VREGREC *result, int level) {
    const PASSAGE passage = resultof(proc);
    ARGREGISTERS  registers(proc, passage);
    std::string   args, place;
    if( passage.how == TRAVEL::COPY ) {
        // Nothing in the queue stands for this place, so the call makes it and puts its address in
        // front.
        place = LLVMTEMPORARY(passage.length);
        args = passage.type + passage.attributes + " " + place;
    } else if( SYMBPROCRESULTISAPART(proc) ) {
        // Read while the hidden pointer is still the last in the queue; `takeargs` removes it.
        place = LLVMLOADVREG(LISTLASTNODE(irvregs.args)->vreg);
    }
    takeargs(args, level, registers);

    std::string text = "call ";
    text.append(conventionof(proc)).append(resulttype(passage)).append(" ");
    // LLVM needs the whole parameter list of a variadic procedure at the call, as in "call i32
    // (ptr, ...)", to tell named arguments from the others.
    if( SYMBPROCISVARIADIC(proc) ) text.append(LLVMSIGNATUREOF(proc).params).append(" ");
    text.append(callee).append("(").append(args).append(")");
    if( resulttype(passage) == "void" ) {
        LLVMWRITELINE(text);
        // A structure is handed on by its address, here that of the place which the call has
        // filled.
        if( result ) LLVMSTOREVREG(result, place);
        return;
    }
    const std::string value = LLVMINSTRUCTION(text);
    if( !result ) return;
    if( passage.how == TRAVEL::VALUE ) return LLVMSTOREVREG(result, value);
    // Words are written to memory first, as the result is wanted as an address.
    if( passage.second.empty() ) return LLVMSTOREVREG(result, storewords(passage, value, {}));
    const std::string type = resulttype(passage);
    const std::string first = LLVMINSTRUCTION("extractvalue " + type + " " + value + ", 0");
    LLVMSTOREVREG(result, storewords(passage, first, LLVMINSTRUCTION("extractvalue " + type + " " + value + ", 1")));
}

static void writeprocnote(PROCNOTE note, VREGREC *result) {
    static constexpr char running[] = "@\"\\01zq_ProcRunning\"";
    // Declared once per module, at the first note that needs it.
    if( llvm.written.emplace(running).second )
        IRWRITE(std::string(running) + " = external thread_local(initialexec) global ptr\r\n");
    IRARGREC *arg = LISTLASTNODE(irvregs.args);
    const std::string proc = LLVMLOADVREG(arg->vreg);
    LISTDROPNODE(irvregs.args, arg);
    // Must come before the store: the procedure that ran until now is the result, which the caller
    // can hand back when leaving.
    if( note == PROCNOTE::ENTER ) LLVMSTOREVREG(result, LLVMINSTRUCTION(std::string("load ptr, ptr ") + running));
    // Volatile, so that LLVM does not drop a store that a later one overwrites.
    LLVMWRITELINE("store volatile ptr " + proc + ", ptr " + running);
}

void LLVMEMITCALL(SYMBOLREC *proc, int64_t, VREGREC *result, int level) {
    LLVMNOTE("call", proc, "()");
    if( const PROCNOTE note = IRPROCNOTE(proc); note != PROCNOTE::NONE ) return writeprocnote(note, result);
    // The bytes to pop are not used: the convention written into the call already tells LLVM who
    // clears the stack.
    writecall(LLVMPROCADDRESS(proc), proc, result, level);
}

void LLVMEMITCALLPTR(SYMBOLREC *proctype, VREGREC *pointer, VREGREC *result, int64_t, int level) {
    LLVMNOTE("callptr", pointer);
    writecall(LLVMCAST(LLVMLOADVREG(pointer), LLVMTYPETEXT(pointer->type), "ptr", false), proctype, result, level);
}

// ---- variadic lists

// LLVM has an instruction that takes the next argument. But without optimisation llc translates it rightly only for a
// variable of the same procedure, and on 32-bit Windows it aligns the list.

// The next argument's address, where a list is a pointer: it moves on by whole words.
static std::string nextbypointer(const std::string &list, int64_t bytes) {
    // With words of 8 bytes, 1 byte moves the list by 8 and 12 bytes by 16. The address returned
    // is the one before the move.
    const int64_t     word = env.pointersize, step = (bytes + word - 1) / word * word;
    const std::string address = LLVMINSTRUCTION("load ptr, ptr " + list);
    LLVMWRITELINE("store ptr " + LLVMMOVED(address, std::to_string(step)) + ", ptr " + list);
    return address;
}

// The same on System V: among the saved registers as long as there are any, then on the stack.
static std::string nextonsystemv(const std::string &list, bool isreal) {
    const auto field = [&](VALISTFIELD ofs) { return "ptr " + LLVMMOVED(list, std::to_string(ofs)); };
    const std::string used = field(isreal ? LIST_REALS : LIST_INTEGERS), stack = field(LIST_STACK);
    // Integers occupy the first 48 bytes of the saved area, reals the rest: 8 registers of 16
    // bytes each end at 176.
    const std::string end = std::to_string(isreal ? SAVEAREA : SAVEDREALS);
    const std::string step = std::to_string(isreal ? SAVEDREALSIZE : env.pointersize);

    const std::string ofs = LLVMINSTRUCTION("load i32, " + used), onstack = LLVMINSTRUCTION("load ptr, " + stack);
    // With an integer offset of 40 the last saved register is taken and 48 is stored; the next
    // argument then comes from the stack. Both addresses are worked out each time and `select`
    // picks one, which saves branches and labels.
    const std::string issaved = "select i1 " + LLVMINSTRUCTION("icmp ult i32 " + ofs + ", " + end);
    const std::string saved = LLVMMOVED(LLVMINSTRUCTION("load ptr, " + field(LIST_REGISTERS)),
                                        LLVMCAST(ofs, "i32", LLVMWORDTYPE(), false));
    const std::string nextofs = LLVMINSTRUCTION("add i32 " + ofs + ", " + step);
    const std::string nextonstack = LLVMMOVED(onstack, std::to_string(env.pointersize));
    // Of offset and stack pointer, one moves and the other is stored back unchanged, so a used-up
    // offset does not grow any further.
    LLVMWRITELINE("store i32 " + LLVMINSTRUCTION(issaved + ", i32 " + nextofs + ", i32 " + ofs) + ", " + used);
    LLVMWRITELINE("store ptr " + LLVMINSTRUCTION(issaved + ", ptr " + onstack + ", ptr " + nextonstack) + ", " + stack);
    return LLVMINSTRUCTION(issaved + ", ptr " + saved + ", ptr " + onstack);
}

static std::string nextargument(const std::string &list, DTYPE type, SYMBOLREC *subtype) {
    const std::string text = LLVMTYPETEXT(type);
    if( COREVALISTKIND() == VALIST_X86_64_RECORD )
        return LLVMINSTRUCTION("load " + text + ", ptr " + nextonsystemv(list, DTYPEROWOF(type).cls == DTCLASS_FLOAT));
    if( LLVMISARM() ) return LLVMINSTRUCTION("load " + text + ", ptr " + LLVMARMNEXTARGUMENT(list, type));
    if( !LLVMISMEMORY(type) )
        return LLVMINSTRUCTION("load " + text + ", " + wordplace(nextbypointer(list, DTYPEROWOF(type).size), 0));
    // What does not fit into a register was passed as a pointer to a copy, so the list holds that
    // pointer, and it is the structure's address.
    if( iswindows64() && SYMBSTRUCTARGREGS(subtype).count == 0 )
        return LLVMINSTRUCTION("load ptr, ptr " + nextbypointer(list, env.pointersize));
    // Here the structure itself lies in the list, and its address is the result.
    return nextbypointer(list, SYMBCALCLEN(type, subtype));
}

void LLVMEMITMACRO(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    // The intrinsics work on the list in place, so they get its address and not its value.
    const std::string list = LLVMVREGADDRESS(left);
    switch( op ) {
    case OP_VASTART:
        LLVMINTRINSIC("void @llvm.va_start(ptr)");
        return LLVMWRITELINE("call void @llvm.va_start(ptr " + list + ")");
    case OP_VAEND:
        LLVMINTRINSIC("void @llvm.va_end(ptr)");
        return LLVMWRITELINE("call void @llvm.va_end(ptr " + list + ")");
    case OP_VACOPY:
        LLVMINTRINSIC("void @llvm.va_copy(ptr, ptr)");
        return LLVMWRITELINE("call void @llvm.va_copy(ptr " + list + ", ptr " + LLVMVREGADDRESS(right) + ")");
    case OP_VAARG:
        // The wanted type is that of the result; it also decides how far the list moves.
        return LLVMSTOREVREG(result, nextargument(list, result->type, result->subtype));
    default:
        break;
    }
    // Reached just by operators without a case above, as those with one return.
    ERRPOSTINTERNAL("EMITMACRO");
}
