// Inline assembly: each line becomes a chain of texts and symbols, which the backend writes out.
//
// Numbers and blanks stay as they were written: the assembler has its own forms. Only the dialect's, such as &H1F,
// become plain numbers.

#include "parser/statements/asm.h"

#include "ast/branch.h"
#include "ast/const.h"
#include "ast/proc.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/built-ins/len-sizeof.h"
#include "parser/built-ins/number.h"
#include "parser/declarations/decl.h"
#include "parser/expressions/atom.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/block.h"
#include "symbols/const.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/proc.h"

// Reads ASM, as one line or as a block up to END ASM, and appends what it holds to the current
// procedure. CASMSTMT finds out which form it is, asmlines goes through the lines, and CASMLINE
// builds one chain per line from what readitem makes of the tokens. A word's meaning depends on
// what stands in front of it, so CASMLINE carries an ASMPLACE along and moves it on only after the
// token has been read. Two word sets outlast the statement: one keeps instructions and registers
// from being looked up in the program, the other serves global names. HASMSHUTDOWN empties both.
static constexpr unsigned ASM_OPTIONS = LEXOPT_BLANKS | LEXOPT_VERBATIM;

// Entries have to be in lower case, since lookups lower the word first. A word that is not listed,
// such as vaddps, is looked up in the program, and a variable of that name would take its place.
// "offset" and "mov" must stay in the list for loadaddress too, which expects them as text.
static constexpr std::string_view mnemonics[] = {
    "byte", "ptr", "offset", "aaa", "aad", "aam", "aas", "adc", "add", "addpd", "addps", "addsd", "addss", "and",
    "andpd", "andps", "andnpd", "andnps", "arpl", "bound", "bsf", "bsr", "bswap", "bt", "btc", "btr", "bts", "call",
    "cbw", "cwde", "cdq", "clc", "cld", "clflush", "cli", "clts", "cmc", "cmova", "cmovae", "cmovb", "cmovbe",
    "cmovc", "cmove", "cmovg", "cmovge", "cmovl", "cmovle", "cmovna", "cmovnae", "cmovnb", "cmovnbe", "cmovnc",
    "cmovne", "cmovng", "cmovnge", "cmovnl", "cmovnle", "cmovno", "cmovnp", "cmovns", "cmovnz", "cmovo", "cmovp",
    "cmovpe", "cmovpo", "cmovs", "cmovz", "cmp", "cmppd", "cmpps", "cmps", "cmpsb", "cmpsw", "cmpsd",
    "cmpss", "cmpxchg", "cmpxchg8b", "comisd", "comiss", "cpuid", "cvtdq2pd", "cvtdq2ps", "cvtpd2dq", "cvtpd2pi",
    "cvtpd2ps", "cvtpi2pd", "cvtpi2ps", "cvtps2dq", "cvtps2pd", "cvtps2pi", "cvtsd2si", "cvtsd2ss", "cvtsi2sd",
    "cvtsi2ss", "cvtss2sd", "cvtss2si", "cvttpd2pi", "cvttpd2dq", "cvttps2dq", "cvttps2pi", "cvttsd2si",
    "cvttss2si", "cwd", "daa", "das", "dec", "div", "divpd", "divps", "divss", "emms", "enter", "f2xm1", "fabs",
    "fadd", "faddp", "fiadd", "fbld", "fbstp", "fchs", "fclex", "fnclex", "fcmovb", "fcmove", "fcmovbe", "fcmovu",
    "fcmovnb", "fcmovne", "fcmovnbe", "fcmovnu", "fcom", "fcomp", "fcompp", "fcomi", "fcomip", "fucomi", "fucomip",
    "fcos", "fdecstp", "fdiv", "fdivp", "fidiv", "fdivr", "fdivrp", "fidivr", "ffree", "ficom", "ficomp", "fild",
    "fincstp", "finit", "fninit", "fist", "fistp", "fld", "fld1", "fldl2t", "fldl2e", "fldpi", "fldlg2", "fldln2",
    "fldz", "fldcw", "fldenv", "fmul", "fmulp", "fimul", "fnop", "fpatan", "fprem", "fprem1", "fptan", "frndint",
    "frstor", "fsave", "fnsave", "fscale", "fsin", "fsincos", "fsqrt", "fst", "fstp", "fstcw", "fnstcw", "fstenv",
    "fnstenv", "fstsw", "fnstsw", "fsub", "fsubp", "fisub", "fsubr", "fsubrp", "fisubr", "ftst", "fucom", "fucomp",
    "fucompp", "fwait", "fxam", "fxch", "fxrstor", "fxsave", "fxtract", "fyl2x", "fyl2xp1", "hlt", "idiv", "imul",
    "in", "inc", "ins", "insb", "insw", "insd", "int", "into", "invd", "invlpg", "iret", "iretd", "ja", "jae", "jb",
    "jbe", "jc", "jcxz", "jecxz", "je", "jg", "jge", "jl", "jle", "jna", "jnae", "jnb", "jnbe", "jnc", "jne", "jng",
    "jnge", "jnl", "jnle", "jno", "jnp", "jns", "jnz", "jo", "jp", "jpe", "jpo", "js", "jz", "jmp", "lahf", "lar",
    "ldmxcsr", "lds", "les", "lfs", "lgs", "lss", "lea", "leave", "lfence", "lgdt", "lidt", "lldt", "lmsw", "lock",
    "lods", "lodsb", "lodsw", "lodsd", "loop", "loope", "loopz", "loopne", "loopnz", "lsl", "ltr", "maskmovdqu",
    "maskmovq", "maxpd", "maxps", "maxsd", "maxss", "mfence", "minpd", "minps", "minsd", "minss", "mov", "movapd",
    "movaps", "movd", "movdqa", "movdqu", "movdq2q", "movhlps", "movhpd", "movhps", "movlhps", "movlpd", "movlps",
    "movmskpd", "movmskps", "movntdq", "movnti", "movntpd", "movntps", "movntq", "movq", "movq2dq", "movs", "movsb",
    "movsw", "movsd", "movss", "movsx", "movupd", "movups", "movzx", "mul", "mulpd", "mulps", "mulsd", "mulss",
    "neg", "nop", "not", "or", "orpd", "orps", "out", "outs", "outsb", "outsw", "outsd", "packsswb", "packssdw",
    "packuswb", "paddb", "paddw", "paddd", "paddq", "paddsb", "paddsw", "paddusb", "paddusw", "pand", "pandn",
    "pause", "pavgb", "pavgw", "pcmpeqb", "pcmpeqw", "pcmpeqd", "pcmpgtb", "pcmpgtw", "pcmpgtd", "pextrw", "pinsrw",
    "pmaddwd", "pmaxsw", "pmaxub", "pminsw", "pminub", "pmovmskb", "pmulhuv", "pmulhw", "pmullw", "pmuludq", "pop",
    "popa", "popad", "popf", "popfd", "por", "prefetcht0", "prefetcht1", "prefetcht2", "prefetchnta", "psadbw",
    "pshufd", "pshufhw", "pshuflw", "pshufw", "psllw", "pslld", "psllq", "psraw", "psrad", "psrldq", "psrlw",
    "psrld", "psrlq", "psubb", "psubw", "psubd", "psubq", "psubsb", "psubsw", "psubusb", "psubusw", "punpckhbw",
    "punpckhwd", "punpckhdq", "punpckhqdq", "punpcklbw", "punpcklwd", "punpckldq", "punpcklqdq", "push", "pusha",
    "pushad", "pushf", "pushfd", "pxor", "rcl", "rcr", "rol", "ror", "rcpps", "rcpss", "rdmsr", "rdpmc", "rdtsc",
    "rep", "repe", "repz", "repne", "repnz", "ret", "rsm", "rsqrtps", "rsqrtss", "sahf", "sal", "sar", "shl", "shr",
    "sbb", "scas", "scasb", "scasw", "scasd", "seta", "setae", "setb", "setbe", "setc", "sete", "setg", "setge",
    "setl", "setle", "setna", "setnae", "setnb", "setnbe", "setnc", "setne", "setng", "setnge", "setnl", "setnle",
    "setno", "setnp", "setns", "setnz", "seto", "setp", "setpe", "setpo", "sets", "setz", "sfence", "sgdt", "sidt",
    "shld", "shrd", "shufpd", "shufps", "sldt", "smsw", "sqrtpd", "sqrtps", "sqrtsd", "sqrtss", "stc", "std", "sti",
    "stmxcsr", "stos", "stosb", "stosw", "stosd", "str", "sub", "subpd", "subps", "subsd", "subss", "sysenter",
    "sysexit", "test", "ucomisd", "ucomiss", "ud2", "unpckhpd", "unpckhps", "unpcklpd", "unpcklps", "verr", "verw",
    "wait", "wbinvd", "wrmsr", "xadd", "xchg", "xlat", "xlatb", "xor", "xorpd", "xorps", "pavgusb", "pfadd",
    "pfsub", "pfsubr", "pfacc", "pfcmpge", "pfcmpgt", "pfcmpeq", "pfmin", "pfmax", "pi2fw", "pi2fd", "pf2iw",
    "pf2id", "pfrcp", "pfrsqrt", "pfmul", "pfrcpit1", "pfrsqit1", "pfrcpit2", "pmulhrw", "pswapw", "femms",
    "prefetch", "prefetchw", "pfnacc", "pfpnacc", "pswapd", "pmulhuw",
};

// ---- reserved words

static WORDSET asmwords;       // never mean a name of the program in inline assembly
// Kept apart from asmwords: a word in here has no effect on how a line of assembly is read.
static WORDSET reservednames;  // no global should have one

// Fills the set on first use. That it is empty is the only sign that this is still to be done, so
// nothing may be inserted before this has run.
static void fillasmwords() {
    if( !asmwords.empty() ) return;
    for( std::string_view word : mnemonics ) asmwords.emplace(word);
    SYMBADDREGISTERS(asmwords);
}

void HASMSETUP() {
    // Other targets begin with an empty set, and then only what HRESERVEGLOBALNAME adds is
    // reserved.
    if( CORETARGETX86() ) SYMBADDREGISTERS(reservednames);
}

// Words added by the two HRESERVE functions go as well. asmwords fills itself again when next
// asked, but the registers in reservednames come back only through HASMSETUP.
void HASMSHUTDOWN() {
    reservednames.clear();
    asmwords.clear();
}

// False when the word was there already, which includes the built-in ones: "MOV" is lowered to
// "mov", found, and gives false.
bool HRESERVEASMWORD(std::string_view name) {
    // Has to come first: a single word inserted into the empty set would make it look filled, and
    // the mnemonics would never get in.
    fillasmwords();
    return asmwords.insert(TXTLOWERCOPY(name)).second;
}

bool HRESERVEGLOBALNAME(std::string_view name) { return reservednames.insert(TXTLOWERCOPY(name)).second; }

// The caller lowers the word; "MOV" as it stands would not be found.
static bool HISASMWORD(std::string_view lowercase) {
    fillasmwords();
    return asmwords.count(std::string(lowercase)) != 0;
}

bool HISRESERVEDGLOBALNAME(std::string_view name) { return reservednames.count(TXTLOWERCOPY(name)) != 0; }

// ---- one line

namespace {
// A token of the line: a text, or a symbol in its place.
struct ASMTOKEN {
    // Not used for the chain when there is a symbol, but CASMLINE still looks at it for ":" and
    // ";".
    std::string text;
    SYMBOLREC  *sym = nullptr;
    // False once an error has been reported for the token: it is left out of the chain, and the
    // line goes on behind it.
    bool        isvalid = true;
};

// What stands directly in front of a token
struct ASMPLACE {
    bool isbehindnumber = false;  // and belongs to it, as in 0Dh or 1f
    // The token in front was part of a word, or a bracket or mark that a word can continue. A
    // blank ends it.
    bool isinword = false;
    bool isassemblers = false;  // in .space, .rodata.str1.1 or f@plt, but not in p.x or [ebx].x

    void pass();
};
}

// The current token
void ASMPLACE::pass() {
    // Works on the old isinword, so that one is set last. In ".rodata.str1" the first period
    // stands outside of a word and sets isassemblers, and the parts behind it inherit that. In
    // "p.x" the word begins with p, which leaves it false, and the period inherits false, so x is
    // still looked up. "]" and ")" count as part of a word for the same reason: the period in
    // "[ebx].x" then begins nothing new.
    const TOKENID id = LEXTOKENID();
    isbehindnumber = LEXTOKENCLASS() == TKCLASS_NUMBER;
    const bool iswordpart = isbehindnumber || LEXATWORD() || id == '.';
    // .type f, @function: where "@" begins a comment it is %function
    const bool ismark = id == '@' || (id == '%' && LEXAHEADID(1, ASM_OPTIONS) == KW_FUNCTION);
    // A mark makes what follows the assembler's even in the middle of a word: f in "f@plt" may be
    // the program's, plt is not.
    isassemblers = ismark || (isinword && iswordpart ? isassemblers : id == '.');
    isinword = iswordpart || ismark || id == ']' || id == ')';
}

// Takes over the expression of a number, CINT, LEN or SIZEOF, and leaves the item invalid unless
// it is a constant. Without an expression, or with one that is known only at run time, there is
// one report and no text.
static void constanttext(ASTNODEREC *expr, ASMTOKEN &item) {
    item.isvalid = false;
    if( !expr ) return ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    if( expr->kind != NODE_CONST ) {
        // Nothing else holds the refused tree, so it is freed here.
        ASTFREETREE(expr);
        return ERRPOSTTOKEN(ERR_EXPECTED_CONSTANT);
    }
    item.text = ASTCONSTTOSTR(expr);
    item.isvalid = true;
}

// Puts the program's symbol or a constant's value in the place of a name. The first procedure,
// label, constant or variable found along the chain decides; symbols of other kinds are passed by.
// When there is none, the word stays as it was written, for the assembler to resolve.
static void resolvename(ASMTOKEN &item) {
    // Before the lookup, so that a variable called "add" cannot take the place of the instruction.
    if( HISASMWORD(TXTLOWERCOPY(item.text)) ) return;
    SYMBOLREC *parent;
    // The token must stay current, because CASMLINE passes it at the end of its loop.
    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_NOFIELD | NAMEOPT_KEEPTOKEN);
    for( const SYMBCHAIN *entry = chain; entry; entry = entry->next ) {
        for( SYMBOLREC *sym = entry->sym; sym; sym = sym->hashnext ) {
            switch( sym->kind ) {
            case SYMB_PROC:
                ASTNEEDPROC(sym);
                item.sym = sym;
                return;
            case SYMB_LABEL:
                item.sym = ASTUSELABEL(sym);
                return;
            case SYMB_CONST:
                // A constant is written out as its value, and no symbol enters the chain.
                item.text = SYMBCONSTVALTOTEXT(sym);
                return;
            case SYMB_VAR:
                // Searches the whole chain again for a variable; if that gives nothing, sym stays
                // null and the item remains text.
                if( (item.sym = SYMBFINDBYCLASS(chain, SYMB_VAR)) ) item.sym->stats |= STAT_ACCESSED;
                return;
            default:
                break;
            }
        }
    }
}

// FUNCTION stands for the result variable of the current procedure. Keywords without a case here
// remain text, as they may be instructions too: LOOP is one.
static void keyworditem(ASMTOKEN &item) {
    switch( LEXTOKENID() ) {
    case KW_FUNCTION:
        item.sym = SYMBGETRESULTVAR(env.place.proc);
        if( item.sym ) item.sym->stats |= STAT_ACCESSED;
        else ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        item.isvalid = item.sym != nullptr;
        return;
    case KW_CINT:
        return constanttext(CNUMCONVERSION(KW_CINT, true), item);
    case KW_LEN: case KW_SIZEOF:
        return constanttext(CLENSIZEOF(LEXTOKENID(), true), item);
    default:
        return;
    }
}

// LEN of something in the program. Assembly may have a len of its own: a variable, as in len(%rip) and len(GOT), or a
// macro, which stands where instructions do.
static bool islength(bool isinstruction) {
    // Blanks are tokens here, so the parenthesis has to follow directly and the known name
    // directly behind it: "len(x)" is a length, "len (x)" remains text.
    return LEXTOKENID() == KW_LEN && !isinstruction && LEXAHEADID(1, ASM_OPTIONS) == '('
           && LEXAHEADCHAIN(2, ASM_OPTIONS);
}

// `place` describes the token in front, not this one. Behind a number or within an assembler's
// name even a known word is left alone: the h of "0Dh" is no variable h.
static ASMTOKEN readitem(const ASMPLACE &place, bool isinstruction) {
    ASMTOKEN item;
    item.text = LEXTOKENTEXT();
    switch( LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER: case TKCLASS_BUILTIN: case TKCLASS_KEYWORD:
        if( place.isbehindnumber || place.isassemblers ) break;
        if( LEXTOKENCLASS() == TKCLASS_KEYWORD || LEXTOKENID() == KW_SIZEOF || islength(isinstruction) )
            keyworditem(item);
        else resolvename(item);
        break;
    case TKCLASS_NUMBER:
        // "&H1F" becomes "31", while "0x1F" and "1Fh" are left as they are.
        if( item.text[0] == '&' ) constanttext(CNUMBERTOKEN(false), item);
        break;
    case TKCLASS_STRING:
        // The token's text comes without its quotes, which the assembler needs.
        item.text = '"' + item.text + '"';
        break;
    default:
        break;
    }
    return item;
}

// END stops the line wherever it stands, so a block may close behind an instruction, without a
// line of its own.
static bool endsasmline() {
    switch( LEXTOKENID(ASM_OPTIONS) ) {
    case TK_EOL: case TK_EOF: case TK_COMMENT: case KW_REM: case KW_END: return true;
    default:                                                             return false;
    }
}

// Gives the next item that has a symbol or visible text, or null at the end of the chain.
static ASMITEM *skipblanks(ASMITEM *item) {
    while( item && !item->sym && TXTTRIM(item->text).empty() ) item = item->next;
    return item;
}

// "mov rax, offset X" has 32 bits for the address, which is too few where programs may lie anywhere; "lea rax, X" reads
// it off the place of the instruction.
static void loadaddress(ASMITEM *first) {
    // Blanks are items of their own, so the five words are gathered past them. A line with fewer
    // is left alone.
    ASMITEM *words[5];  // mov, rax, comma, offset, X
    for( ASMITEM *next = first; auto &word : words ) {
        word = skipblanks(next);
        if( !word ) return;
        next = word->next;
    }
    const auto [mov, target, comma, offset, name] = words;
    const bool istext = !mov->sym && !target->sym && !comma->sym && !offset->sym;
    // Only variables are rewritten; the address of a procedure or label keeps its "mov".
    if( !istext || !name->sym || name->sym->kind != SYMB_VAR ) return;
    // The comma must be the third word, so the target is a single one such as a register. In "mov
    // [rbx], offset X" the third is "rbx", and the line stays: "lea" cannot write to memory.
    if( TXTLOWERCOPY(mov->text) != "mov" || comma->text != "," || TXTLOWERCOPY(offset->text) != "offset" ) return;
    mov->text = "lea";
    // The item stays in the chain with no text, which saves relinking: "mov rax, offset X" is
    // written as "lea rax, X", with the blanks around it kept.
    offset->text = "";
}

// Leading blanks are dropped first, so that the chain's first item is the line's first word; the
// label test and loadaddress both count on it.
static void CASMLINE() {
    while( LEXTOKENID(ASM_OPTIONS) == ' ' ) LEXADVANCE(ASM_OPTIONS);
    const int line = LEXLINE();
    ASMITEM  *first = nullptr, *last = nullptr;
    ASMPLACE  place;
    for( bool isinstruction = true; !endsasmline(); ) {
        const bool     isblank = LEXTOKENID() == ' ';
        const ASMTOKEN item = readitem(place, isinstruction);
        if( item.isvalid ) {
            // last == first: the colon comes directly behind the line's first item, as in
            // "again:". A colon further along, as in "mov eax, fs:[0]", does not set the flag.
            if( item.text == ":" && first && last == first ) SYMBPROCEXTRA(env.place.proc)->flags |= PROCEXT_ASMLABEL;
            last = item.sym ? ASTASMADDSYM(last, item.sym) : ASTASMADDTEXT(last, item.text);
            if( !first ) first = last;
        }
        place.pass();
        // An instruction may stand at the beginning and behind ":" or ";". Blanks leave the answer
        // as it was, so in "again: len (x)" the len still counts as standing where an instruction
        // does.
        if( !isblank ) isinstruction = item.text == ":" || item.text == ";";
        // The only step forward in the loop: whatever reads an item of several tokens has to stop
        // on its last one.
        LEXADVANCE(ASM_OPTIONS);
    }
    // An empty line, or one whose items were all refused, adds no statement and does not mark the
    // procedure as having assembly.
    if( !first ) return;
    SYMBPROCEXTRA(env.place.proc)->flags |= PROCEXT_ASSEMBLY;
    if( CORETARGET64BIT() && CORETARGETX86() ) loadaddress(first);
    // Goes in front of the assembly it locates, with the line number taken before any token was
    // read.
    ASTAPPENDSTMT(ASTCREATEASMPLACE(line, env.file.key));
    ASTAPPENDSTMT(ASTCREATEASM(first));
}

// ---- the statement

// True when lines up to END ASM follow.
static bool beginsblock() {
    // Without a comment behind ASM it is a block if there was an empty rest of line to skip. A
    // comment takes up the rest of the line, so that nothing but a block can follow.
    if( !CREMARK() ) return HSKIPEMPTYSTMTS();
    HLISTLINE();
    if( LEXTOKENID() != TK_EOL ) {
        ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
        HSKIPTOTOKEN(TK_EOL);
    }
    HSKIPEMPTYSTMTS();
    return true;
}

// Leaves END, the end of the file, or in the one-line form the end of the line as the current
// token for CASMSTMT and its caller.
static void asmlines(bool isblock) {
    for( ;; ) {
        CASMLINE();
        CREMARK(ASM_OPTIONS);
        HLISTLINE();
        TOKENID token = LEXTOKENID();
        if( token == TK_EOF || token == KW_END || (token == TK_EOL && !isblock) ) return;
        if( token != TK_EOL ) {
            ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
            // With the line's end as target, the skip does not stop at ":" or a comment, which
            // would otherwise be read as a new line of assembly.
            HSKIPTOTOKEN(TK_EOL);
            if( !isblock || LEXTOKENID() == TK_EOF ) return;
        }
        LEXADVANCE(ASM_OPTIONS);
        // Counts for every line passed in a block, empty ones too.
        env.stmtcount++;
        ASTAPPENDSTMT(ASTCREATEDBG(OP_DBGLINEEND));
    }
}

bool CASMSTMT() {
    if( LEXTOKENID() != KW_ASM ) return false;
    // A refused statement is still read as far as needed to tell a block from a single line, since
    // the two are skipped differently.
    bool isallowed = HCHECKSTMTALLOWED(STMT_CODE);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    bool isblock = beginsblock();
    if( !isallowed ) {
        // ASM has been passed already, so the skip starts inside one block and the first END ASM
        // brings it back to zero.
        if( isblock ) HSKIPTOMATCHINGEND(KW_ASM, true);
        else HSKIPTOTOKEN(TK_EOL);
        return true;
    }
    asmlines(isblock);
    if( !isblock ) return true;
    // asmlines stops at any END, whatever follows it. In front of "end if" the END is taken, and
    // the error is reported at IF; at the end of the file nothing is taken.
    bool closed = LEXACCEPTTOKEN(KW_END) && LEXACCEPTTOKEN(KW_ASM);
    if( !closed ) ERRPOSTTOKEN(ERR_EXPECTED_END_ASM);
    return true;
}
