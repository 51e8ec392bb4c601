// Instructions become lines of text: one printer for both syntaxes, and the peephole rules.

#include "backend/x86/text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <iterator>
#include <optional>
#include <utility>

#include "backend/ir.h"
#include "core/env.h"
#include "core/text.h"
#include "symbols/linker-name.h"

// ---- mnemonics: what the two syntaxes make of them

namespace {
// How the AT&T printer finishes a mnemonic and its operands. The Intel printer looks at FORM_SHIFT
// only, to name the count's register.
enum MNEMONICFORM : uint8_t {
    FORM_SAME,     // AT&T writes it as Intel does
    FORM_SIZED,    // with the size's letter: addl
    FORM_SHIFT,    // the same, and a count in a register is cl
    FORM_TARGET,   // an address to go to: call *%rax
    FORM_REAL,     // x87, memory: flds, fldl, fldt
    FORM_INTEGER   // x87, memory: filds, fildl, fildll
};

// The defaults fit ordinary integer instructions, so that a name alone makes a complete row.
struct MNEMONICROW {
    std::string_view name;
    MNEMONICFORM     form = FORM_SIZED;
    // Sends the instruction through printmove, where it may be merged with the move before it.
    bool             ismove = false;
    // Used for Intel's "PTR" words: cvttsd2si with size 4 writes eax but reads a QWORD PTR.
    uint8_t          memorysize = 0;  // where it differs from the operation's
    std::string_view attname = {};    // where it is another one
};
}

// What is not here goes out in Intel syntax. AT&T's names of the x87's reversed operations are swapped, as long as
// they do not leave their result in st(0).
static constexpr MNEMONICROW mnemonics[] = {
    { "mov", FORM_SIZED, true }, { "movss", FORM_SAME, true }, { "movsd", FORM_SAME, true },
    { "lea" }, { "add" }, { "sub" }, { "cmp" }, { "test" }, { "and" }, { "or" }, { "xor" }, { "adc" }, { "sbb" },
    { "imul" }, { "mul" }, { "idiv" }, { "div" }, { "neg" }, { "not" },
    { "inc" }, { "dec" }, { "push" }, { "pop" }, { "xchg" },
    { "shl", FORM_SHIFT }, { "shr", FORM_SHIFT }, { "sar", FORM_SHIFT }, { "rol", FORM_SHIFT }, { "ror", FORM_SHIFT },
    { "shld", FORM_SHIFT }, { "shrd", FORM_SHIFT },
    { "call", FORM_TARGET }, { "jmp", FORM_TARGET },

    { "ret", FORM_SAME }, { "leave", FORM_SAME }, { "cwd", FORM_SAME }, { "cdq", FORM_SAME }, { "cqo", FORM_SAME },
    { "rep movsb", FORM_SAME }, { "rep stosb", FORM_SAME },
    { "rep movsd", FORM_SAME, false, 0, "rep movsl" }, { "rep stosd", FORM_SAME, false, 0, "rep stosl" },
    { "sete", FORM_SAME }, { "setne", FORM_SAME }, { "setg", FORM_SAME }, { "setl", FORM_SAME }, { "setge", FORM_SAME },
    { "setle", FORM_SAME }, { "seta", FORM_SAME }, { "setb", FORM_SAME },
    { "setae", FORM_SAME }, { "setbe", FORM_SAME },
    { "setp", FORM_SAME }, { "setnp", FORM_SAME }, { "sets", FORM_SAME }, { "setns", FORM_SAME },
    { "cmove", FORM_SAME }, { "cmovne", FORM_SAME }, { "cmovs", FORM_SAME }, { "cmovns", FORM_SAME },

    { "movd", FORM_SAME }, { "movq", FORM_SAME }, { "movaps", FORM_SAME }, { "movups", FORM_SAME },
    { "addss", FORM_SAME }, { "addsd", FORM_SAME }, { "subss", FORM_SAME }, { "subsd", FORM_SAME },
    { "mulss", FORM_SAME }, { "mulsd", FORM_SAME }, { "divss", FORM_SAME }, { "divsd", FORM_SAME },
    { "sqrtss", FORM_SAME }, { "sqrtsd", FORM_SAME }, { "ucomiss", FORM_SAME }, { "ucomisd", FORM_SAME },
    { "pxor", FORM_SAME }, { "xorps", FORM_SAME }, { "andps", FORM_SAME },
    { "xorpd", FORM_SAME }, { "andpd", FORM_SAME },
    { "addps", FORM_SAME }, { "subps", FORM_SAME }, { "mulps", FORM_SAME }, { "divps", FORM_SAME },
    { "addpd", FORM_SAME }, { "subpd", FORM_SAME }, { "mulpd", FORM_SAME }, { "divpd", FORM_SAME },
    { "movlps", FORM_SAME }, { "movlhps", FORM_SAME }, { "movhlps", FORM_SAME }, { "orps", FORM_SAME },
    { "shufps", FORM_SAME }, { "unpcklps", FORM_SAME }, { "unpcklpd", FORM_SAME }, { "pshufd", FORM_SAME },
    { "cvtps2pd", FORM_SAME }, { "cvtpd2ps", FORM_SAME },
    { "cvtsi2ss" }, { "cvtsi2sd" }, { "cvtss2sd", FORM_SAME }, { "cvtsd2ss", FORM_SAME },
    { "cvtss2si", FORM_SAME, false, 4 }, { "cvttss2si", FORM_SAME, false, 4 },
    { "cvtsd2si", FORM_SAME, false, 8 }, { "cvttsd2si", FORM_SAME, false, 8 },

    { "fld", FORM_REAL }, { "fst", FORM_REAL }, { "fstp", FORM_REAL },
    { "fild", FORM_INTEGER }, { "fistp", FORM_INTEGER },
    { "fchs", FORM_SAME }, { "fabs", FORM_SAME }, { "fldz", FORM_SAME }, { "fld1", FORM_SAME },
    { "fadd", FORM_REAL }, { "fsub", FORM_REAL }, { "fmul", FORM_REAL }, { "fdiv", FORM_REAL },
    { "fiadd", FORM_INTEGER }, { "fisub", FORM_INTEGER }, { "fimul", FORM_INTEGER }, { "fidiv", FORM_INTEGER },
    { "faddp", FORM_SAME }, { "fmulp", FORM_SAME },
    { "fsubp", FORM_SAME, false, 0, "fsubrp" }, { "fsubrp", FORM_SAME, false, 0, "fsubp" },
    { "fdivp", FORM_SAME, false, 0, "fdivrp" }, { "fdivrp", FORM_SAME, false, 0, "fdivp" },
    { "fxch", FORM_SAME }, { "fcomp", FORM_SAME }, { "fcomip", FORM_SAME },
    { "frndint", FORM_SAME }, { "fsqrt", FORM_SAME }, { "fsin", FORM_SAME }, { "fcos", FORM_SAME },
    { "fptan", FORM_SAME }, { "fldpi", FORM_SAME }, { "fprem1", FORM_SAME },
    { "fnstsw", FORM_SAME }, { "sahf", FORM_SAME }, { "fldcw", FORM_SAME }, { "fnstcw", FORM_SAME },
};

// A hash table with open addressing, filled at compile time.
enum : size_t { MNEMONIC_SLOTS = 512 };
// Slots hold places as bytes from 1 on, with 0 for an empty slot, hence the first limit. The
// second keeps half of the slots empty: probes stay short, and a search for an unknown name comes
// to an end.
static_assert(std::size(mnemonics) < 255 && std::size(mnemonics) < MNEMONIC_SLOTS / 2);

// Both the filling of the table and the search must start from this slot. The cast keeps the hash
// independent of whether char is signed.
static constexpr size_t slotof(std::string_view name) {
    uint32_t hash = 0;
    for( const char c : name ) hash = hash * 33 + uint8_t(c);
    return hash % MNEMONIC_SLOTS;
}

// Places in the table above, counted from 1
static constexpr auto mnemonicslots = [] {
    std::array<uint8_t, MNEMONIC_SLOTS> slots = {};
    for( size_t i = 0; i < std::size(mnemonics); i++ ) {
        // A taken slot sends the name on to the next free one, from the last slot round to the
        // first. Nothing is ever removed, so a search may stop at an empty slot.
        size_t slot = slotof(mnemonics[i].name);
        while( slots[slot] ) slot = (slot + 1) % MNEMONIC_SLOTS;
        slots[slot] = uint8_t(i + 1);
    }
    return slots;
}();

// Null for a name that is not in the table. Such an instruction can be printed in Intel syntax
// only, see print.
static const MNEMONICROW *findmnemonic(std::string_view name) {
    for( size_t slot = slotof(name); mnemonicslots[slot]; slot = (slot + 1) % MNEMONIC_SLOTS ) {
        const MNEMONICROW &row = mnemonics[mnemonicslots[slot] - 1];
        if( row.name == name ) return &row;
    }
    return nullptr;
}

// ---- registers

static constexpr std::string_view bytenames[] = {
    "al", "cl", "dl", "bl", "spl", "bpl", "sil", "dil", "r8b", "r9b", "r10b", "r11b", "r12b", "r13b", "r14b", "r15b"
};
// All these tables are indexed by X86REG and must keep its order.
static constexpr std::string_view wordnames[] = {
    "ax", "cx", "dx", "bx", "sp", "bp", "si", "di", "r8w", "r9w", "r10w", "r11w", "r12w", "r13w", "r14w", "r15w"
};
static constexpr std::string_view longnames[] = {
    "eax", "ecx", "edx", "ebx", "esp", "ebp", "esi", "edi", "r8d", "r9d", "r10d", "r11d", "r12d", "r13d", "r14d", "r15d"
};
static constexpr std::string_view quadnames[] = {
    "rax", "rcx", "rdx", "rbx", "rsp", "rbp", "rsi", "rdi", "r8", "r9", "r10", "r11", "r12", "r13", "r14", "r15"
};
static constexpr std::string_view othernames[] = {
    "xmm0", "xmm1", "xmm2", "xmm3", "xmm4", "xmm5", "xmm6", "xmm7",
    "xmm8", "xmm9", "xmm10", "xmm11", "xmm12", "xmm13", "xmm14", "xmm15",
    "st", "st(1)", "st(2)", "st(3)", "st(4)", "st(5)", "st(6)", "st(7)"
};
// A register added to the enumeration without a name here stops the build.
static_assert(std::size(othernames) == REG_COUNT - XMM0);

// Vector and x87 registers have one name whatever the size. For the others a size that is not 1, 2
// or 4 gives the 64-bit name. RIP stands in none of the tables and is tested first.
std::string_view X86REGNAME(X86REG reg, int size) {
    if( reg == RIP ) return "rip";
    if( reg >= XMM0 ) return othernames[reg - XMM0];
    return (size == 1 ? bytenames : size == 2 ? wordnames : size == 4 ? longnames : quadnames)[reg];
}

// ---- the text

namespace {
enum TEXTSYNTAX : uint8_t { SYNTAX_ATT, SYNTAX_INTEL };

// What the last instruction was, as long as the next one may be merged with it
struct LASTLINE {
    // OTHER means that the next line cannot be merged with anything.
    enum KIND : uint8_t { OTHER, MOVE, JUMP } kind;
    // Sizes must agree before a move is merged; `dest` and `source` are those of the move.
    int              size;
    X86OPERAND       dest, source;
    // The jump's label is compared with the next labels in X86LABEL, which is how a jump to the
    // following line is found.
    std::string_view target;        // of a jump, whose line stands here:
    // Positions in `text`. Whatever empties or swaps that text has to set `kind` to OTHER, or
    // dropjump would cut somewhere else.
    size_t           start, length;
};

// What the assembler expects at a place of the text
struct TEXTSTATE {
    // Directives for syntax and section are written only on a change from what is noted here, so
    // these fields must match what the assembler has read.
    TEXTSYNTAX  syntax;
    std::string section;
};

// The printer's whole state. Lines collect in `text` and leave it in X86TEXTFLUSH.
struct X86TEXTCTX {
    std::string text;            // since the last flush
    std::string body;            // set aside while a prologue is written
    // `here` holds behind the last line of `text`, `atflush` in front of its first one, and
    // `atbodyend` keeps `here` for the body while the prologue is written.
    TEXTSTATE   here, atflush, atbodyend;
    // Chooses Intel syntax, indentation, comments and the marks of the peephole rules; otherwise
    // the text is AT&T and as short as possible.
    bool        iskept;          // people will read it
    int         pointersize;
    LASTLINE    last;
    // Called once, right before the next instruction; null if nothing waits.
    void      (*beforecode)();
    // Makes the next code of ours ask for .text first, see returntocode.
    bool        isbehindassembly;  // of the program's own
    // While this is set, further assembly of the program gets no section line and no record in
    // front, so that its data stay where it put them.
    bool        isoutside;         // which may have left the code, as far as its lines show
    // Names in lower case, as isleaving compares them. They last until the end of the module.
    WORDSET     macros;            // that it has defined
};
}
static X86TEXTCTX out;

static void put(std::string_view text) { out.text.append(text); }
static void put(char c) { out.text.push_back(c); }

template<class INTEGER>
static void putnumber(INTEGER value) {
    // A 64-bit number needs at most 20 characters with its sign. to_chars writes no zero at the
    // end, hence the explicit length.
    char digits[24];
    put(std::string_view(digits, size_t(std::to_chars(digits, std::end(digits), value).ptr - digits)));
}

static void endline() { put(out.iskept ? "\r\n" : "\n"); }

// Has to be called before the first character of a line, since the directive takes a line of its
// own.
static void setsyntax(TEXTSYNTAX syntax) {
    if( out.here.syntax == syntax ) return;
    put(syntax == SYNTAX_ATT ? ".att_syntax prefix" : ".intel_syntax noprefix");
    endline();
    out.here.syntax = syntax;
}

// Markers of the peephole rules take the room of the indentation.
static void indent(std::string_view marker = "   ") {
    // The markers begin with "#", so a line that has one is a comment for the assembler. They
    // exist in kept files only.
    if( out.iskept ) put(marker);
}

// ---- names

static constexpr auto isplain = [] {
    std::array<bool, 256> table = {};
    for( int c = '0'; c <= '9'; c++ ) table[size_t(c)] = true;
    // Sets the capital and the small letter together.
    for( int c = 'A'; c <= 'Z'; c++ ) table[size_t(c)] = table[size_t(c) + 'a' - 'A'] = true;
    table['_'] = table['.'] = table['$'] = true;
    return table;
}();

static bool needsquotes(std::string_view name) {
    // A lone "." is the assembler's current position, "$" in front marks an immediate in AT&T
    // syntax, and a digit in front starts a number. Quotes make names of them.
    if( name.empty() || name == "." || name[0] == '$' || (name[0] >= '0' && name[0] <= '9') ) return true;
    for( const char c : name )
        if( !isplain[uint8_t(c)] ) return true;
    return false;
}

std::string X86QUOTEDNAME(std::string_view name) {
    if( !needsquotes(name) ) return std::string(name);
    std::string text = "\"";
    for( const char c : name ) {
        // A quote or backslash in the name would end or change the quoted text: A"B becomes
        // "A\"B".
        if( c == '"' || c == '\\' ) text += '\\';
        text += c;
    }
    return text + '"';
}

static void putname(std::string_view name) {
    // Plain names are written directly, without a string being built for them.
    if( needsquotes(name) ) put(X86QUOTEDNAME(name));
    else put(name);
}

static void putsymbol(std::string_view name, int64_t offset) {
    putname(name);
    // A negative number brings its own sign: X+8, X-8, and just X for 0.
    if( offset > 0 ) put('+');
    if( offset ) putnumber(offset);
}

// Intel syntax takes these for registers and operators, even in quotes.
static bool isintelword(std::string_view name) {
    // These are complete words. The families below need a number behind them, as in xmm0 or cr3.
    static constexpr std::string_view words[] = {
        "and", "or", "xor", "not", "mod", "shl", "shr", "eq", "ne", "lt",
        "le", "gt", "ge", "offset", "short", "near", "far", "flat",
        "byte", "word", "dword", "fword", "qword", "mmword", "tbyte", "oword", "xmmword", "ymmword", "zmmword",
        "ah", "bh", "ch", "dh", "cs", "ds", "es", "fs", "gs", "ss", "ip", "eip", "rip", "eiz", "riz", "st"
    };
    static constexpr std::string_view families[] = {
        "xmm", "ymm", "zmm", "tmm", "mm", "bnd", "cr", "db", "dr", "tr", "k", "st"
    };
    // The longest words have seven letters, such as "xmmword", so longer names are spared the copy
    // and the search.
    if( name.size() > 7 ) return false;
    // The comparison ignores case: a variable named AX is taken for the register too.
    const std::string lower = TXTLOWERCOPY(name);
    for( const std::string_view word : words )
        if( lower == word ) return true;
    for( const auto *names : { bytenames, wordnames, longnames, quadnames } )
        for( int i = 0; i < XMM0; i++ )
            if( lower == names[i] ) return true;
    // The length without the digits at the end: 3 for "xmm12", which leaves "xmm". A name without
    // a number there belongs to no family.
    const size_t digits = lower.find_last_not_of("0123456789") + 1;
    if( digits == lower.size() ) return false;
    for( const std::string_view family : families )
        if( std::string_view(lower).substr(0, digits) == family ) return true;
    return false;
}

// The line has to be in AT&T syntax although the file is not.
static bool needsatt(std::string_view name) { return out.iskept && !name.empty() && isintelword(name); }

// ---- operands

// $5, $X$+8
static void putattimmediate(const X86OPERAND &operand) {
    // The dollar sign makes it a value. In front of a name that is the symbol's address, not what
    // it holds.
    put('$');
    if( operand.name.empty() ) putnumber(operand.value);
    else putsymbol(operand.name, operand.value);
}

// -8(%rbp), X$+8(%rip), 8(%rax,%rcx,4)
static void putattmemory(const X86OPERAND &operand) {
    if( !operand.name.empty() ) {
        putname(operand.name);
        // The relocation belongs to the name and has to come before the offset.
        put(operand.relocation);
        if( operand.value > 0 ) put('+');
    }
    const bool isabsolute = operand.reg == NOREG && operand.index == NOREG;
    // A zero is left out, unless there is neither name nor register: then the number is the whole
    // operand and must be written.
    if( operand.value || (isabsolute && operand.name.empty()) ) putnumber(operand.value);
    if( isabsolute ) return;
    put('(');
    if( operand.reg != NOREG ) {
        put('%');
        // Registers of an address are as wide as a pointer, whatever the size of the operation.
        put(X86REGNAME(operand.reg, out.pointersize));
    }
    // The comma stands also without a base, as in (,%rcx,4): it tells the assembler that this is
    // the index.
    if( operand.index != NOREG ) {
        put(",%");
        put(X86REGNAME(operand.index, out.pointersize));
        if( operand.scale != 1 ) {
            put(',');
            putnumber(int(operand.scale));
        }
    }
    put(')');
}

// `size` serves just to name registers. In AT&T syntax the mnemonic's letter says how much memory
// is meant.
static void putatt(const X86OPERAND &operand, int size) {
    switch( operand.kind ) {
    case X86OPERAND::REG:
        put('%');
        put(X86REGNAME(operand.reg, size));
        break;
    case X86OPERAND::IMM: putattimmediate(operand); break;
    case X86OPERAND::MEM: putattmemory(operand); break;
    case X86OPERAND::NONE: break;
    }
}

// The blank at the end lets callers put the place right behind. Size 0, which lea passes, gives no
// words at all.
std::string_view X86WIDTHNAME(int size) {
    switch( size ) {
    case 1:  return "BYTE PTR ";
    case 2:  return "WORD PTR ";
    case 4:  return "DWORD PTR ";
    case 8:  return "QWORD PTR ";
    case 10: return "TBYTE PTR ";
    case 16: return "XMMWORD PTR ";
    default: return "";
    }
}

// DWORD PTR [rbp-8], X$[rip+8], [rax+rcx*4+8]
static void putintelmemory(const X86OPERAND &operand, int size) {
    put(X86WIDTHNAME(size));
    if( !operand.name.empty() ) {
        putname(operand.name);
        put(operand.relocation);
    }
    // Empty as long as nothing stands in the brackets, so that no sign leads and the test for the
    // offset can tell.
    std::string_view separator = "";
    put('[');
    if( operand.reg != NOREG ) {
        put(X86REGNAME(operand.reg, out.pointersize));
        separator = "+";
    }
    if( operand.index != NOREG ) {
        put(separator);
        put(X86REGNAME(operand.index, out.pointersize));
        if( operand.scale != 1 ) {
            put('*');
            putnumber(int(operand.scale));
        }
        separator = "+";
    }
    // Brackets must not stay empty: without registers even 0 is written, as [0]. With rbp and 0
    // there is just [rbp].
    if( operand.value || separator.empty() ) {
        // A negative offset brings its own sign: [rbp-8].
        if( operand.value >= 0 ) put(separator);
        putnumber(operand.value);
    }
    put(']');
}

// The two sizes differ for lea, whose memory has none, and for conversions that read another size
// than they write.
static void putintel(const X86OPERAND &operand, int size, int memorysize) {
    switch( operand.kind ) {
    case X86OPERAND::REG: put(X86REGNAME(operand.reg, size)); break;
    case X86OPERAND::MEM: putintelmemory(operand, memorysize); break;
    case X86OPERAND::IMM:
        if( operand.name.empty() ) return putnumber(operand.value);
        // Without OFFSET, Intel syntax would read the memory at the name instead of taking its
        // address.
        put("OFFSET ");
        putsymbol(operand.name, operand.value);
        break;
    case X86OPERAND::NONE: break;
    }
}

// ---- instructions

namespace {
// Operands are in Intel's order, the target first, and the printer for AT&T turns them round.
struct INSTRUCTION {
    std::string_view   mnemonic;
    const MNEMONICROW *row;  // null: known in Intel syntax only
    int                size;
    X86OPERAND         operands[3];
};
}

// Operands end at the first NONE, so one that follows a gap would be lost.
static int countoperands(const INSTRUCTION &instruction) {
    int count = 0;
    while( count < 3 && instruction.operands[count].kind != X86OPERAND::NONE ) count++;
    return count;
}

// The same letter means different sizes: "s" is a 4-byte real but a 2-byte integer, and "l" is an
// 8-byte real but a 4-byte integer.
static std::string_view sizeletter(MNEMONICFORM form, int size) {
    if( form == FORM_REAL ) return size == 4 ? "s" : size == 8 ? "l" : "t";
    if( form == FORM_INTEGER ) return size == 2 ? "s" : size == 4 ? "l" : "ll";
    return size == 1 ? "b" : size == 2 ? "w" : size == 4 ? "l" : size == 8 ? "q" : "";
}

// A register says how wide a mov is. The assembler finds "mov" in half the time of "movq", as vector instructions
// have that name too.
static bool needsletter(const INSTRUCTION &instruction) {
    // True for mov alone: movss and movsd are moves too, but have another form. "movl $5,-8(%rbp)"
    // keeps its letter, as neither operand tells the size.
    const bool isinteger = instruction.row->ismove && instruction.row->form == FORM_SIZED;
    return !isinteger || (instruction.operands[0].kind != X86OPERAND::REG && instruction.operands[1].kind != X86OPERAND::REG);
}

// mov %eax,-8(%rbp)
static void printatt(const INSTRUCTION &instruction) {
    // Needs a row: print sends instructions without one to printintel.
    const MNEMONICFORM form = instruction.row->form;
    const X86OPERAND  *operands = instruction.operands;
    const bool         isx87 = form == FORM_REAL || form == FORM_INTEGER;
    put(instruction.row->attname.empty() ? instruction.mnemonic : instruction.row->attname);
    // x87 instructions get a letter just for memory: flds -8(%rbp), but fld %st(1).
    if( (form == FORM_SIZED && needsletter(instruction)) || form == FORM_SHIFT
        || (isx87 && operands[0].kind == X86OPERAND::MEM) )
        put(sizeletter(form, instruction.size));

    const int count = countoperands(instruction);
    // AT&T wants the target last, so the operands go out backwards.
    for( int i = count - 1; i >= 0; i-- ) {
        put(i == count - 1 ? ' ' : ',');
        if( form == FORM_TARGET ) put('*');
        // The last operand of a shift is its count, named as a byte: shl eax, ecx gives shll
        // %cl,%eax. A shift with a single operand has no count, and i > 0 keeps that operand's
        // size.
        putatt(operands[i], form == FORM_SHIFT && i > 0 && i == count - 1 ? 1 : instruction.size);
    }
}

// mov DWORD PTR [rbp-8], eax
static void printintel(const INSTRUCTION &instruction) {
    const MNEMONICROW *row = instruction.row;
    // lea computes an address and reads nothing, so its memory gets no size words.
    const int          memorysize = row && row->name == "lea" ? 0
                                  : row && row->memorysize ? row->memorysize : instruction.size;
    const int          count = countoperands(instruction);
    put(instruction.mnemonic);
    for( int i = 0; i < count; i++ ) {
        put(i == 0 ? " " : ", ");
        // The same rule as in printatt: a count in ecx is written cl, the other operands keep
        // their size.
        const bool iscount = row && row->form == FORM_SHIFT && i > 0 && i == count - 1;
        putintel(instruction.operands[i], iscount ? 1 : instruction.size, memorysize);
    }
}

static void print(const INSTRUCTION &instruction, std::string_view marker = "   ", std::string_view comment = "") {
    // Files that nobody keeps are in AT&T syntax. In a kept file one operand with a name like AX
    // is enough to switch the line.
    bool isatt = !out.iskept;
    for( const X86OPERAND &operand : instruction.operands ) isatt = isatt || needsatt(operand.name);
    // Without a row the AT&T spelling is unknown, so Intel syntax is the only choice left,
    // whatever the names are.
    isatt = isatt && instruction.row;
    setsyntax(isatt ? SYNTAX_ATT : SYNTAX_INTEL);
    indent(marker);
    if( isatt ) printatt(instruction);
    else printintel(instruction);
    put(comment);
    endline();
}

// ---- the peephole rules

static bool issame(const X86OPERAND &a, const X86OPERAND &b) {
    // Name and relocation count as well: equal offsets from two symbols are two places.
    return a.kind == b.kind && a.reg == b.reg && a.index == b.index && a.value == b.value && a.scale == b.scale
           && a.name == b.name && a.relocation == b.relocation;
}

static bool isvector(const X86OPERAND &operand) { return operand.kind == X86OPERAND::REG && operand.reg >= XMM0; }

// mov [rbp-8], eax / mov ecx, [rbp-8]: the second one reads the register
static bool readsstored(const INSTRUCTION &move) {
    const X86OPERAND &stored = out.last.source, &dest = move.operands[0];
    if( move.operands[1].kind != X86OPERAND::MEM || !issame(move.operands[1], out.last.dest) ) return false;
    // An immediate cannot be moved into a vector register, so that load keeps reading memory.
    return stored.kind == X86OPERAND::REG || (stored.kind == X86OPERAND::IMM && !isvector(dest));
}

static void takestored(INSTRUCTION &move) {
    const bool fromvector = isvector(out.last.source), tovector = isvector(move.operands[0]);
    // The kinds of both registers decide: xmm0 to xmm1 is movaps, eax to ecx mov, and between the
    // two kinds movd for 4 bytes or movq for 8.
    move.mnemonic = fromvector && tovector ? "movaps" : !fromvector && !tovector ? "mov"
                  : move.size == 4 ? "movd" : "movq";
    // The printers go by the row, so it has to change along with the mnemonic.
    move.row = findmnemonic(move.mnemonic);
    move.operands[1] = out.last.source;
}

// The value that a move leaves in its target can be looked up as long as the target's address stays.
static void remembermove(const INSTRUCTION &move) {
    const X86OPERAND &dest = move.operands[0], &source = move.operands[1];
    // After mov rax, [rax+8] the text [rax+8] means another place, so the pair must not be
    // remembered.
    const bool movesaddress = dest.kind == X86OPERAND::REG && source.kind == X86OPERAND::MEM
                              && (dest.reg == source.reg || dest.reg == source.index);
    out.last.kind = movesaddress ? LASTLINE::OTHER : LASTLINE::MOVE;
    out.last.size = move.size;
    out.last.dest = dest;
    out.last.source = source;
}

static void printmove(INSTRUCTION &move) {
    // A dropped move stays visible as a comment in a kept file and vanishes otherwise.
    const auto drop = [&](std::string_view marker) {
        if( out.iskept ) print(move, marker);
    };
    if( issame(move.operands[0], move.operands[1]) ) return drop("#O0");
    // With different sizes the stored value is not the one that would be read: 4 bytes stored are
    // just half of 8 bytes loaded.
    if( out.last.kind == LASTLINE::MOVE && out.last.size == move.size ) {
        // mov [rbp-8], eax / mov eax, [rbp-8]: both places hold the same already. The remembered
        // move remains true and stays for the line after.
        if( issame(move.operands[0], out.last.source) && issame(move.operands[1], out.last.dest) ) return drop("#O1 ");
        if( readsstored(move) ) {
            const bool fromvector = isvector(out.last.source);
            // Shows the load as it was, above the line that replaces it.
            drop(fromvector ? "#O3" : "#O2");
            takestored(move);
            print(move, "   ", !out.iskept ? "" : fromvector ? " #Optim 3" : " #Optim 2");
            // Remembers the new move, such as mov ecx, eax. The knowledge of [rbp-8] is gone with
            // that, so a third line that loads it reads memory.
            return remembermove(move);
        }
    }
    print(move);
    remembermove(move);
}

// jmp L / L:
static void dropjump() {
    // The marker takes the place of the three blanks from indent, so the text keeps its length and
    // the jump becomes a comment.
    if( out.iskept ) out.text.replace(out.last.start, 3, "#O9");
    else out.text.erase(out.last.start, out.last.length);
    // The noted positions no longer point at a jump.
    out.last.kind = LASTLINE::OTHER;
}

// ---- records of lines

// The jump that ends a line stays, also to the next one: debuggers stop there.
void X86BEFORECODE(void (*write)()) {
    // A null takes back a record that still waits.
    out.beforecode = write;
    if( write ) out.last.kind = LASTLINE::OTHER;
}

// What we write behind the program's own assembly is code again, wherever that has gone.
static void returntocode() {
    // X86BEFOREASSEMBLY has cleared the noted section, so this writes .text even if we never left
    // it, and resets both flags.
    if( out.isbehindassembly ) X86SECTION(".text");
}

static void codefollows() {
    // First the section, then the record: a label that the record puts here must lie in the code.
    returntocode();
    // The pointer is cleared before the call, so that code written by the callee does not call it
    // again.
    if( out.beforecode ) std::exchange(out.beforecode, nullptr)();
}

// Behind these directives the assembler is where it was, but for what they have written there. Of all others we don't
// know that: they may open another section, or something whose lines are read several times or never.
static bool staysincode(std::string_view directive) {
    static const WORDSET staying = {
        ".ascii", ".asciz", ".string", ".string8", ".string16", ".string32", ".string64",
        ".byte", ".2byte", ".4byte", ".8byte", ".value", ".word", ".short", ".hword", ".int", ".long", ".quad", ".octa",
        ".float", ".single", ".double", ".tfloat", ".hfloat", ".bfloat16", ".sleb128", ".uleb128",
        ".dc", ".dcb", ".ds", ".fill", ".skip", ".space", ".zero", ".incbin", ".nop", ".nops", ".org",
        ".align", ".balign", ".balignw", ".balignl", ".p2align", ".p2alignw", ".p2alignl",
        ".set", ".equ", ".equiv", ".eqv", ".globl", ".global", ".extern", ".local", ".weak", ".weakref",
        ".hidden", ".internal", ".protected", ".size", ".type", ".symver", ".comm", ".lcomm",
        ".cfi_startproc", ".cfi_endproc", ".cfi_def_cfa", ".cfi_def_cfa_offset", ".cfi_def_cfa_register",
        ".cfi_adjust_cfa_offset", ".cfi_offset", ".cfi_rel_offset", ".cfi_restore", ".cfi_undefined", ".cfi_same_value",
        ".cfi_remember_state", ".cfi_restore_state",
        ".att_syntax", ".intel_syntax", ".arch", ".print", ".warning",
    };
    // The search starts behind the leading dot, which would otherwise be found itself.
    return staying.count(std::string(directive.substr(0, directive.find('.', 1)))) != 0;  // .dc.b is like .dc
}

// In lower case, without comments and with empty texts. Nothing: one of them goes on in the next line.
static std::optional<std::string> plainstatements(std::string_view line) {
    std::string plain;
    for( size_t i = 0; i < line.size(); i++ ) {
        const bool iscomment = line.substr(i).starts_with("/*");
        // A comment becomes a blank, as it separates words. Of a string only its opening quote is
        // copied, so a semicolon inside cannot split the statement.
        plain += iscomment ? ' ' : line[i];
        if( iscomment ) {
            i = line.find("*/", i + 2);
            if( i++ == line.npos ) return {};
        } else if( line[i] == '"' ) {
            while( ++i < line.size() && line[i] != '"' ) i += line[i] == '\\';
            // Reached when the string has no closing quote in this line.
            if( i >= line.size() ) return {};
        }
    }
    return TXTLOWERCOPY(plain);
}

static std::string_view takeword(std::string_view &text) {
    text = TXTTRIM(text);
    // The separator stays in `text`, where the caller looks for it: "x: .data" gives "x" and
    // leaves ": .data".
    const std::string_view word = text.substr(0, text.find_first_of(" \t:=,"));
    text = TXTTRIM(text.substr(word.size()));
    return word;
}

static bool isleaving(std::string_view statement) {
    std::string_view word = takeword(statement);
    // Labels may stand in front, several of them too: "x: y: .data" comes down to ".data".
    while( statement.starts_with(':') ) {
        statement.remove_prefix(1);
        word = takeword(statement);
    }
    // The name is noted even though .macro itself leaves the code: later lines may use it.
    if( word == ".macro" ) out.macros.emplace(takeword(statement));
    if( word == ".text" ) return !statement.empty();  // what follows it is the number of another part
    // ".x = 5" sets a symbol whose name begins with a dot and is no directive.
    if( word.starts_with('.') ) return !statement.starts_with('=') && !staysincode(word);
    return out.macros.count(std::string(word)) != 0;  // they may do anything
}

// ".data", "x: .section .rodata", "nop; .macro twice": the next lines may be no code, or code several times.
static bool leavescode(std::string_view line) {
    const std::optional<std::string> plain = plainstatements(line);
    // The next line starts inside a comment or a string and cannot be judged by itself.
    if( !plain ) return true;
    bool leaves = false;
    for( std::string_view rest = *plain; !rest.empty(); ) {
        const std::string_view statement = rest.substr(0, rest.find(';'));
        // The last statement has no semicolon behind it; the minimum keeps from removing more than
        // there is.
        rest.remove_prefix(std::min(rest.size(), statement.size() + 1));
        if( isleaving(statement) ) leaves = true;  // also the rest may define macros
    }
    return leaves;
}

// The lines stay together: where a record stands in front of one, it is where that is.
void X86BEFOREASSEMBLY(std::string_view line) {
    // Cleared first, or codefollows would write .text between two lines of the program's assembly.
    out.isbehindassembly = false;
    // Once outside, a waiting record is held back until code of ours follows.
    if( !out.isoutside ) codefollows();
    // Never cleared here, also not by a .text of the program: X86SECTION does that.
    if( leavescode(line) ) out.isoutside = true;
    out.isbehindassembly = true;
    // Where the program has left the assembler is not known, so the next section line must be
    // written even if it names the same section as before.
    out.here.section.clear();
}

// ---- the interface

void X86TEXTBEGIN() {
    // The zero state is AT&T syntax, with which the assembler starts, so short files need no
    // directive.
    out = {};
    out.iskept = env.outputkept;
    out.pointersize = env.pointersize;
    if( out.iskept ) setsyntax(SYNTAX_INTEL);
    // Writes the directive out at once, so that `atflush` has the syntax in which a prologue will
    // start.
    X86TEXTFLUSH();
}

void X86TEXTFLUSH() {
    IRWRITE(out.text);
    out.text.clear();
    // The next text starts in the state that this one ends with.
    out.atflush = out.here;
    // A merge would need the text that is gone now.
    out.last.kind = LASTLINE::OTHER;
}

void X86TEXTEND() {
    X86TEXTFLUSH();
    out = {};
}

// A prologue is written after its body but stands before it. The body must be all that was written
// since the last flush: it is set aside here and comes back in X86PROLOGUEEND.
void X86PROLOGUEBEGIN() {
    out.text.swap(out.body);
    out.atbodyend = out.here;
    // The prologue follows what was flushed last, not the end of the body.
    out.here = out.atflush;
    out.last.kind = LASTLINE::OTHER;
}

void X86PROLOGUEEND() {
    // The body was written for the syntax at the last flush. The section is not put back, so a
    // prologue has to stay in the one where it began.
    setsyntax(out.atflush.syntax);
    X86TEXTFLUSH();
    out.text.swap(out.body);
    // The body is the current text again, not yet flushed, and further lines continue behind it.
    out.here = out.atbodyend;
}

void X86OP(const char *mnemonic, int size, const X86OPERAND &dest, const X86OPERAND &source, const X86OPERAND &third) {
    // Comes before the peephole rules, as a section line or a record in between forbids merging.
    codefollows();
    INSTRUCTION instruction = { mnemonic, findmnemonic(mnemonic), size, { dest, source, third } };
    if( instruction.row && instruction.row->ismove ) return printmove(instruction);
    print(instruction);
    // The instruction may have changed the register or the memory of the remembered move.
    out.last.kind = LASTLINE::OTHER;
}

// movslq -8(%rbp),%rax    movsxd rax, DWORD PTR [rbp-8]
void X86WIDEN(bool issigned, X86REG dest, int size, const X86OPERAND &source, int sourcesize) {
    // Nothing to widen: a mov of the target's size reads the lower bytes, and can be merged like
    // others.
    if( size <= sourcesize ) return X86OP("mov", size, X86REGISTER(dest), source);
    codefollows();
    // From 4 to 8 bytes this leaves a plain mov to eax, from 1 to 8 a movzx to eax.
    if( !issigned && size == 8 ) size = 4;  // which clears the upper half
    out.last.kind = LASTLINE::OTHER;
    if( size <= sourcesize ) {
        static const MNEMONICROW *const mov = findmnemonic("mov");
        // Printed without printmove, which would drop mov eax, eax as idle, though here it clears
        // the upper half.
        return print({ "mov", mov, size, { X86REGISTER(dest), source } });
    }
    const bool isatt = !out.iskept || needsatt(source.name);
    setsyntax(isatt ? SYNTAX_ATT : SYNTAX_INTEL);
    indent();
    if( isatt ) {
        put(issigned ? "movs" : "movz");
        // The source's letter comes first, then the target's: movsbl goes from 1 byte to 4.
        put(sizeletter(FORM_SIZED, sourcesize));
        put(sizeletter(FORM_SIZED, size));
        put(' ');
        putatt(source, sourcesize);
        put(',');
        putatt(X86REGISTER(dest), size);
    } else {
        // Intel syntax has a name of its own for 4 signed bytes to 8. Unsigned ones have been
        // handled above.
        put(!issigned ? "movzx " : sourcesize == 4 ? "movsxd " : "movsx ");
        putintel(X86REGISTER(dest), size, 0);
        put(", ");
        putintel(source, sourcesize, sourcesize);
    }
    endline();
}

static void transfer(std::string_view mnemonic, std::string_view target) {
    // A bare name is written alike in both syntaxes. Only one that Intel syntax takes for a
    // register or operator needs the switch.
    setsyntax(!out.iskept || needsatt(target) ? SYNTAX_ATT : SYNTAX_INTEL);
    indent();
    put(mnemonic);
    put(' ');
    putname(target);
    endline();
}

void X86JUMP(const char *mnemonic, std::string_view label) {
    codefollows();
    // Done before the start is noted, though transfer would do it: a directive within the jump's
    // text would be erased with it, while `here` still counted on it.
    setsyntax(!out.iskept || needsatt(label) ? SYNTAX_ATT : SYNTAX_INTEL);
    out.last.start = out.text.size();
    transfer(mnemonic, label);
    out.last.length = out.text.size() - out.last.start;
    // Holds for conditional jumps too: to the next line, both ways lead to the same place.
    out.last.kind = LASTLINE::JUMP;
    out.last.target = label;
}

void X86CALL(std::string_view name) {
    codefollows();
    transfer("call", name);
    // The procedure called may change registers and memory.
    out.last.kind = LASTLINE::OTHER;
}

void X86LABEL(std::string_view label) {
    returntocode();
    // Labels in between do no harm: in jmp L / M: / L: the jump is still remembered and is cut out
    // from above M.
    if( out.last.kind == LASTLINE::JUMP && out.last.target == label ) dropjump();
    else if( out.last.kind == LASTLINE::MOVE ) out.last.kind = LASTLINE::OTHER;
    putname(label);
    put(':');
    endline();
}

// Does not choose a syntax: the text must suit the one that is set.
void X86LINE(std::string_view directive) {
    put(directive);
    endline();
    out.last.kind = LASTLINE::OTHER;
}

void X86INTELLINE(std::string_view line, std::string_view place) {
    // The syntax comes before the place: a directive between the place and the line would take the
    // line number meant for the line.
    setsyntax(SYNTAX_INTEL);
    if( !place.empty() ) X86LINE(place);
    indent();
    X86LINE(line);
}

bool X86SECTION(std::string_view section) {
    // False also tells callers that alignment and the like are still in order.
    if( out.here.section == section ) return false;
    out.here.section = section;
    // With a section line of our own it is known again where the assembler is.
    out.isbehindassembly = out.isoutside = false;
    X86LINE(section);
    return true;
}

void X86DATA(const char *directive, int64_t value) {
    put(directive);
    put(' ');
    putnumber(value);
    endline();
    out.last.kind = LASTLINE::OTHER;
}

void X86DATA(const char *directive, std::string_view name, int64_t offset) {
    // A directive reads the same in both syntaxes, but a name like AX in it does not.
    if( needsatt(name) ) setsyntax(SYNTAX_ATT);
    put(directive);
    put(' ');
    putsymbol(name, offset);
    endline();
    out.last.kind = LASTLINE::OTHER;
}

void X86PROCNAME(std::string_view name, bool isglobal) {
    const std::string quoted = X86QUOTEDNAME(name);
    if( isglobal ) X86LINE(".globl " + quoted);
    // ELF and COFF each have their own way to mark a function. Mach-O gets neither.
    if( CORETARGETELF() ) X86LINE(".type " + quoted + ",@function");
    // storage class: 2 external, 3 static; type: 32 a function
    else if( CORETARGETCOFF() ) X86LINE(".def " + quoted + "; .scl " + (isglobal ? "2" : "3") + "; .type 32; .endef");
}

void X86EXPRESSION(std::string_view directive, std::string_view value) {
    // In "A-B" this is B. Without a minus rfind gives npos, and npos + 1 is 0, so the whole value
    // is looked at.
    const std::string_view name = value.substr(value.rfind('-') + 1);
    if( needsatt(name) ) setsyntax(SYNTAX_ATT);
    // No blank is added: the directive has to bring what separates it from the value.
    put(directive);
    put(value);
    endline();
    out.last.kind = LASTLINE::OTHER;
}

void X86SIZE(std::string_view name) {
    if( needsatt(name) ) setsyntax(SYNTAX_ATT);
    put(".size ");
    putname(name);
    // "." is the current position, so this must be written right behind the last line of what it
    // measures.
    put(",.-");
    putname(name);
    endline();
    out.last.kind = LASTLINE::OTHER;
}

void X86COMMENT(std::string_view text) {
    // Comments leave the remembered line alone, so the same instructions are merged with and
    // without them.
    if( !out.iskept ) return;
    put(out.pointersize == 4 ? "##" : "           # ");  // 32 bits: most are lines of the source, with their own margin
    put(IRONELINE(text));
    endline();
}
