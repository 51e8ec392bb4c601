// The C emitter: a module becomes one C file, compiled without any header.
//
// Lines that execute something can carry a #line, so that debuggers show the source. All lines but
// those of exports end in CR LF, on every host.

#include "backend/c/cgen.h"

#include <algorithm>
#include <cstdio>

#include "ast/scope.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "core/text.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/struct.h"

enum : size_t { FINISHED_START = 64 * 1024 };

CGENCTX cgen;

// ---- sections and lines

static CGENSECTION &cursection() { return cgen.sections[size_t(cgen.cursection)]; }

static void CGENPUSHSECTION() {
    const int indent = cgen.cursection >= 0 ? cgen.sections[size_t(cgen.cursection)].indent : 0;
    cgen.cursection++;
    if( size_t(cgen.cursection) == cgen.sections.size() ) cgen.sections.emplace_back();
    CGENSECTION &section = cgen.sections[size_t(cgen.cursection)];
    section.text.clear();
    section.indent = indent;
}

// Where so much more text fits; each block is larger than the one before.
static std::string &finishedblock(size_t bytes) {
    size_t capacity = FINISHED_START;
    if( !cgen.finished.empty() ) {
        std::string &last = cgen.finished.back();
        if( last.capacity() - last.size() >= bytes ) return last;
        capacity = last.capacity() + last.capacity() / 2;
    }
    std::string &block = cgen.finished.emplace_back();
    block.reserve(std::max(capacity, bytes));
    return block;
}

static void CGENPOPSECTION() {
    cgen.sections[size_t(cgen.cursection) - 1].text += cgen.sections[size_t(cgen.cursection)].text;
    cgen.cursection--;
}

// The emptied section keeps its memory for the next procedure.
static void finishproc(int turn) {
    std::string &text = cursection().text;
    if( turn ) cgen.late.push_back({ turn, TXTKEEP(text) });
    else finishedblock(text.size()) += text;
    text.clear();
    cgen.cursection = CSECTION_PROCS;
}

int CGENSETSECTION(int index) {
    const int previous = cgen.cursection;
    cgen.cursection = index;
    return previous;
}

void CGENRESTORESECTION(int index) { cgen.cursection = index; }

void CGENINDENT() { cursection().indent++; }
void CGENOUTDENT() { cursection().indent--; }
bool CGENINBODY() { return cgen.cursection > CSECTION_PROCS; }

// With all their tabs, lines of types thousands deep would be longer than everything else.
static std::string &beginline() {
    constexpr int MAX_INDENT = 100;
    CGENSECTION &section = cursection();
    return section.text.append(size_t(std::min(section.indent, MAX_INDENT)), '\t');
}

static void CGENAPPENDLINE(std::string_view text) { beginline().append(text).append("\r\n"); }

void CGENMARKLINE(std::string_view file) {
    std::string line = "#line ";
    CGENAPPENDLINE(line.append(std::to_string(cgen.curline)).append(" \"").append(file).append("\""));
}

static void marksourceline() {
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) CGENMARKLINE();
}

void CGENWRITELINE(std::string_view text, bool nomarker) {
    if( !nomarker ) marksourceline();
    CGENAPPENDLINE(text);
}

std::string &CGENOPENLINE() {
    marksourceline();
    return beginline();
}

void CGENCLOSELINE() { cursection().text += "\r\n"; }

static void CGENSETLINEFILE(std::string_view path) { cgen.linefile = TXTESCAPEOUT(IRONELINE(path)); }

static void plain(std::string_view text) { CGENWRITELINE(text, true); }
static void statement(std::string_view text) { CGENWRITELINE(text); }

// ---- the module

static bool cinit() {
    IRINITVREGPOOL();
    LISTSETUP(cgen.exprs, 256);
    cgen.regs.clear();
    cgen.cursection = -1;
    return true;
}

static void cend() {
    LISTTEARDOWN(cgen.exprs);
    cgen.sections.clear();
    cgen.finished.clear();
    cgen.late.clear();
    CGENFORGETNAMES();
    IRFREEVREGPOOL();
}

static void writeheader() {
    plain("typedef   signed char       int8;");
    plain("typedef unsigned char      uint8;");
    plain("typedef   signed short      int16;");
    plain("typedef unsigned short     uint16;");
    plain("typedef   signed int        int32;");
    plain("typedef unsigned int       uint32;");
    plain("typedef   signed long long  int64;");
    plain("typedef unsigned long long uint64;");
    plain(CORETARGET64BIT() ? "typedef struct { char *data; int64 len; int64 size; } ZQSTRING;"
                            : "typedef struct { char *data; int32 len; int32 size; } ZQSTRING;");
    plain("typedef int8 boolean;");
    const CPUFAMILY family = CORECPUFAMILY();
    if( family == FAMILY_X86 || family == FAMILY_AARCH64 ) plain("typedef struct { } ZQINPLACE;");
}

static void ignorewarning(std::string_view warning) {
    plain("#pragma GCC diagnostic ignored \"-W" + std::string(warning) + "\"");
}

// What the C compiler would say of a program, not of its C text: the author never wrote this C.
static void silencewarnings() {
    for( const char *warning : {
             "pragmas",                 // older compilers know fewer of these
             "builtin-declaration-mismatch",
             "missing-braces",
             "overflow",                // integers wrap
             "restrict",                // one array can be passed twice
             "array-bounds",            // descriptors hold the address of index 0, outside many arrays
             "maybe-uninitialized",     // error checks may jump to any label
             "uninitialized", "address", "tautological-compare", "bool-compare", "bool-operation", "div-by-zero",
             "infinite-recursion", "stringop-overflow", "stringop-overread", "use-after-free", "free-nonheap-object",
             "dangling-pointer", "memset-elt-size", "memset-transposed-args", "unused-result",
             "alloc-size-larger-than=",
         } )
        ignorewarning(warning);
    if( COREOPTIONGET(OPT_DEBUG_INFO) )  // the program's lines stand in comments
        for( const char *warning : { "bidi-chars", "comment" } ) ignorewarning(warning);
}

// Names that a program may use although the C compiler gives them a meaning of its own
static void freenames() {
    for( const char *macro : { "WIN32", "WIN64", "WINNT", "_WIN32", "_WIN64", "_X86_", "_LP64", "_ILP32",
                               "EMSCRIPTEN" } )
        plain(std::string("#undef ") + macro);
}

static void cemitdbg(OPCODE op, SYMBOLREC *, int line, SYMBOLREC *, std::string_view file) {
    if( op != OP_DBGLINEINI ) return;
    cgen.curline = line;
    if( !file.empty() ) CGENSETLINEFILE(file);
}

static void cemitbegin() {
    cgen.cursection = -1;
    cgen.finished.clear();
    cgen.late.clear();
    cgen.curline = 0;
    cgen.used = 0;
    cgen.inprototype = cgen.hasprototypes = false;
    CGENFORGETNAMES();
    CGENSETLINEFILE(env.file.path);
    CGENPUSHSECTION();
    writeheader();
    silencewarnings();
    freenames();
    CGENPUSHSECTION();
}

static void writeexports() {
    if( !COREOPTIONGET(OPT_EXPORT) || !(env.targetbits & TARGET_EXPORT) ) return;
    const std::string block = CGENEXPORTBLOCK();
    if( block.empty() ) return;
    plain(block);
    statement("__asm__( \".text\" );");
}

static void writeoutput() {
    IRWRITE(cgen.sections[CSECTION_DECLS].text);
    for( const std::string &text : cgen.finished ) IRWRITE(text);
    std::stable_sort(cgen.late.begin(), cgen.late.end(),
                     [](const CGENLATEPROC &a, const CGENLATEPROC &b) { return a.turn < b.turn; });
    for( const CGENLATEPROC &proc : cgen.late ) IRWRITE(proc.text);
    IRWRITE(cgen.sections[CSECTION_PROCS].text);
}

// For procedures that use elements of an array parameter: a zero that no optimiser knows. Without one, nothing is added.
static void writezeromacro() {
    if( !(cgen.used & CUSED_ZERO) ) return;
    const std::string type = CGENTYPETEXT(DT_INTEGER, nullptr);
    plain("#ifdef __OPTIMIZE__");
    plain("#define __ZQ_ZERO " + type + " zero$; __asm__( \"\" : \"=r\" (zero$) : \"0\" ((" + type + ")0) );");
    plain("#else");
    plain("#define __ZQ_ZERO");
    plain("#define zero$ 0");
    plain("#endif");
}

static void cemitend() {
    CGENSETLINEFILE(env.file.path);
    const int previous = CGENSETSECTION(CSECTION_DECLS);
    CGENCONVERSIONFUNCTIONS();
    writezeromacro();
    CGENGLOBALS();
    CGENRESTORESECTION(previous);
    writeexports();
    writeoutput();
    cgen.sections.clear();
    cgen.finished.clear();
    cgen.late.clear();
    cgen.cursection = -1;
}

static bool csupportsop(OPCODE op, DTYPE) {
    return op != OP_SGN && op != OP_RSQRT && op != OP_RCP && op != OP_FIX && op != OP_FRAC && op != OP_ATAN2;
}

// ---- procedures and blocks

// Error handlers and setjmp enter a procedure anew behind the C compiler's back: no variable may stay in a
// register across a statement. And with GOSUB each RETURN may go on behind each call, which takes gcc's
// optimiser the square of their number. A label in assembly can stand in the object once only, but the
// optimiser copies blocks and whole procedures.
static bool staysaswritten(const PROCEXTREC *ext) {
    return ext->gosubcontext || (ext->flags & (PROCEXT_GOSUB | PROCEXT_ERRORHANDLER | PROCEXT_ASMLABEL));
}

// Strings, objects and arrays, which the runtime library and methods get the addresses of
static int countobjects(const SYMBOLTB &symtb) {
    int count = 0;
    for( const SYMBOLREC *sym = symtb.head; sym; sym = sym->next ) {
        if( sym->kind == SYMB_SCOPE ) count += countobjects(sym->block.symtb);
        else if( sym->kind == SYMB_VAR && (DTYPEPLAIN(sym->type) == DT_STRING || DTYPEPLAIN(sym->type) == DT_STRUCT) )
            count++;
    }
    return count;
}

// What gcc's analysis of pointers takes grows with the cube of a procedure's objects: seconds for 500, minutes
// for 2,000. Older compilers forget -fno-strict-aliasing where a procedure has options of its own.
static std::string optimizeattribute(const SYMBOLREC *proc) {
    constexpr int MAX_ANALYSED_OBJECTS = 100;
    const PROCEXTREC *ext = proc->proc.ext;
    if( !ext ) return "";
    if( env.targetbits & TARGET_CLANG ) return staysaswritten(ext) ? "__attribute__((optnone, noinline)) " : "";
    if( COREOPTIONGET(OPT_OPTIMISE) == 0 ) return "";
    if( staysaswritten(ext) ) return "__attribute__((optimize(\"O0\"))) ";
    if( countobjects(ext->symtb) > MAX_ANALYSED_OBJECTS )
        return "__attribute__((optimize(\"no-tree-pta\", \"no-strict-aliasing\"))) ";
    return "";
}

// Where C++ passes the address of an object that it returns in a way of its own, C does so with structures. RETURN
// would copy the structure there, which an object may not allow: so the function returns an empty one. gcc keeps what
// came: first the arguments' address, where x86 has this one, and then the register that ARM has for it.
//     struct $3BOX* tmp$3$1 = **(struct $3BOX***)__builtin_apply_args();
//     struct $3BOX* tmp$3$1 = ((struct $3BOX**)__builtin_apply_args())[1];
static void declareplace(const SYMBOLREC *proc) {
    SYMBOLREC        *result = SYMBGETRESULTVAR(proc);
    const std::string type = CGENTYPETEXT(DTYPEPTRTO(DT_STRUCT), result->subtype);
    const std::string place = CORECPUFAMILY() == FAMILY_X86 ? "**(" + type + "**)__builtin_apply_args()"
                                                            : "((" + type + "*)__builtin_apply_args())[1]";
    statement(type + " " + std::string(SYMBEMITNAME(result)) + " = " + place + ";");
}

// A structure that came by its address would need a register in each line of assembly that names it, and there is none.
static void copystructures(const SYMBOLREC *proc) {
    if( CORECPUFAMILY() != FAMILY_X86_64 || !(env.targetbits & TARGET_WINDOWSCALLS) ) return;
    for( const SYMBOLREC *param = proc->proc.params.head; param; param = param->next ) {
        const bool isstructure = param->param.mode == PARAMMODE_BYVAL && DTYPEPLAIN(param->type) == DT_STRUCT;
        if( !isstructure || !param->param.var || SYMBSTRUCTARGREGS(param->subtype).count > 0 ) continue;
        const std::string given(SYMBEMITNAME(param->param.var)), own = given + "$own";
        SYMBSETEMITNAME(param->param.var, own);
        statement(CGENTYPETEXT(DT_STRUCT, param->subtype) + " " + own + " = " + given + ";");
    }
}

static void cemitprocbegin(SYMBOLREC *proc, SYMBOLREC *) {
    cgen.proc = proc;
    const PROCEXTREC *ext = SYMBPROCEXTRA(proc);
    CGENSETLINEFILE(ext->sourcefile);
    IRRESETREGNUMBERS();
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) cgen.curline = ext->firstline;
    if( CGENMAYBECFUNCTION(proc) ) ircnames.emplace_back(SYMBEMITNAME(proc));

    if( proc->pattrib & PATTR_NAKED ) {
        plain("");
        const std::string name = CGENASMNAME(proc, true);
        statement("__asm__( \".text\" );");
        statement("__asm__( \".globl " + name + "\" );");
        statement("__asm__( \"" + name + ":\" );");
        return;
    }
    CGENPUSHSECTION();
    plain("");
    CGENPROCNAME(proc);
    if( CGENNEEDSASMNAME(proc) ) statement(CGENPROTOTYPE(proc, PROTO_DECLARE) + ";");
    statement(optimizeattribute(proc) + CGENPROTOTYPE(proc, PROTO_HEADER));
    statement("{");
    CGENINDENT();
    cgen.bodystart = cursection().text.rfind('{') + 1;  // on that line: debuggers count them
    cgen.usesarrayparam = false;
    if( SYMBPROCRESULTISAPART(proc) ) declareplace(proc);
    if( ext->flags & PROCEXT_ASSEMBLY ) copystructures(proc);
    // gcc counts its calls, but leaves out those that have no other effect.
    if( COREOPTIONGET(OPT_PROFILE) && COREGENERATORCOUNTS() ) statement("__asm__ __volatile__( \"\" );");
}

static void cemitprocend(SYMBOLREC *proc, SYMBOLREC *, SYMBOLREC *) {
    if( proc->pattrib & PATTR_NAKED ) {
        const std::string name = CGENASMNAME(proc, true);
        if( CORETARGETELF() ) plain("__asm__( \".size " + name + ", .-" + name + "\" );");
        finishproc(proc->proc.ext->turn);
        return;
    }
    if( cgen.usesarrayparam ) {
        cgen.used |= CUSED_ZERO;
        cursection().text.insert(cgen.bodystart, " __ZQ_ZERO");
    }
    // clang refuses such a jump where no label has an address.
    if( cgen.jumpstolabels && (env.targetbits & TARGET_CLANG) ) plain("nowhere$:; (void)&&nowhere$;");
    cgen.jumpstolabels = false;
    CGENOUTDENT();
    statement("}");
    const std::string starter = CGENSTARTER(proc);
    if( !starter.empty() ) plain(starter);
    finishproc(proc->proc.ext->turn);
    CGENDROPREGS();
    IRFREEALLVREGS();
}

// At the end of each of its blocks, gcc looks at all labels of the function: a block without variables is
// none in C.
static void cemitscopebegin(SYMBOLREC *scope) {
    if( !(scope->block.symtb.kinds & 1u << SYMB_VAR) ) return;
    if( !ASTBLOCKSSHAREROOM() ) return;  // gcc lends their room to the next block
    scope->stats |= STAT_EMITTED;
    CGENPUSHSECTION();
    plain("{");
    CGENINDENT();
}

static void dropblockrooms() {
    while( !cgen.roomtypes.empty() ) {
        std::vector<CGENROOM> &rooms = cgen.rooms[cgen.roomtypes.back()];
        if( rooms.back().section != cgen.cursection ) return;
        rooms.pop_back();
        cgen.roomtypes.pop_back();
    }
}

static void cemitscopeend(SYMBOLREC *scope) {
    if( !(scope->stats & STAT_EMITTED) ) return;
    CGENOUTDENT();
    plain("}");
    dropblockrooms();
    CGENPOPSECTION();
}

static void cemitstatementend() { cgen.statement++; }

static void cemitcomment(std::string_view text) {
    const std::string line = IRONELINE(text);
    const std::string_view comment = TXTTRIM(line);
    if( comment.empty() ) return;
    // A backslash at its end would continue the comment on the next line, and gcc warns of its other spelling.
    const bool continues = comment.ends_with('\\') || comment.ends_with("?\?/");
    plain("// " + std::string(comment) + (continues ? "not_an_escape" : ""));
}

static void cload(VREGREC *vreg) {
    VREGREC *reg = IRNEWVREGREG(vreg->type, vreg->subtype);
    CGENASSIGN(reg, CGENVREGEXPR(vreg));
    *vreg = *reg;
}

// ---- jumps

static void cemitlabel(SYMBOLREC *label) {
    // The empty statement lets a declaration follow.
    if( CGENINBODY() ) statement(std::string(SYMBEMITNAME(label)) + ":;");
}

static std::string gototext(SYMBOLREC *label) { return "goto " + std::string(SYMBEMITNAME(label)) + ";"; }

static void cemitbranch(OPCODE, SYMBOLREC *label) { statement(gototext(label)); }
// Where errors come back by longjmp, what throws them never returns: only procedures with ON ERROR, RESUME or GOSUB
// jump to labels through pointers. In the others such jumps would cost a loop nearly all of its speed.
static bool jumpsthroughpointers() {
    return !(env.targetbits & TARGET_HIDESFRAMES) || (cgen.proc->proc.ext && staysaswritten(cgen.proc->proc.ext));
}

static void cemitjumpptr(VREGREC *pointer) {
    if( !jumpsthroughpointers() ) return statement("__builtin_unreachable();");
    cgen.jumpstolabels = true;
    statement("goto *" + CGENEXPRTEXT(CGENVREGEXPR(pointer), true) + ";");
}

// switch( vr$1 - 5ull ) { case 0: goto label$2; case 2 ... 11: goto label$3; default: goto label$4; }
// For gcc, a jump through a table of label addresses may lead to each label of every such table: procedures with
// thousands of them took it minutes and gigabytes.
static void cemitjmptb(VREGREC *selector, SYMBOLREC *, const JUMPTABLE &table) {
    CGENEXPR *relative = CGENBOPEXPR(OP_SUB, CGENVREGEXPR(selector), CGENINTEXPR(int64_t(table.bias), selector->type));
    plain("switch( " + CGENEXPRTEXT(relative) + " ) {");
    CGENINDENT();
    for( size_t first = 0, next; first < table.values.size(); first = next ) {
        const auto continues = [&](size_t i) {
            return table.labels[i] == table.labels[first] && table.values[i] == table.values[i - 1] + 1;
        };
        for( next = first + 1; next < table.values.size() && continues(next); ) next++;
        const std::string range = next - first > 1 ? " ... " + std::to_string(table.values[next - 1]) : "";
        plain("case " + std::to_string(table.values[first]) + range + ": " + gototext(table.labels[first]));
    }
    plain("default: " + gototext(table.elselabel));
    CGENOUTDENT();
    plain("}");
}

// ---- calls

static SYMBOLREC *labelin(const CGENEXPR *expr) {
    while( expr->kind == CGEN_CAST ) expr = expr->left;
    return expr->kind == CGEN_SYMBOL && expr->sym->kind == SYMB_LABEL ? expr->sym : nullptr;
}

// The queue holds this call's arguments at its end, the first parameter last.
static void printargs(std::string &line, int level, SYMBOLREC *&handler) {
    line += "( ";
    IRARGREC *arg = LISTLASTNODE(irvregs.args);
    while( arg && arg->level == level ) {
        CGENEXPR *expr = CGENVREGEXPR(arg->vreg);
        if( arg->param && arg->param->param.mode != PARAMMODE_VARARG ) {
            const auto [type, subtype] = SYMBPARAMPASSEDTYPE(arg->param);
            expr = CGENCASTEXPR(type, subtype, expr);
        }
        if( SYMBOLREC *label = labelin(expr) ) {
            handler = label;
            if( !jumpsthroughpointers() ) expr = CGENINTEXPR(0, DT_UINTEGER);
        }
        CGENPRINT(line, expr);

        IRARGREC *next = LISTPREVNODE(arg);
        LISTDROPNODE(irvregs.args, arg);
        arg = next;
        if( arg && arg->level == level ) line += ", ";
    }
    line += " )";
}

// The address where the callee builds its result. It is the register's value, too.
static std::string takeplace(VREGREC *result) {
    IRARGREC         *arg = LISTLASTNODE(irvregs.args);
    const std::string place = CGENEXPRTEXT(CGENVREGEXPR(arg->vreg), true);
    LISTDROPNODE(irvregs.args, arg);
    if( !result ) return place;

    std::string &line = CGENOPENLINE();
    CGENPRINTREGDECL(line, result);
    line.append(place).append(";");
    CGENCLOSELINE();
    return CGENEXPRTEXT(CGENVREGEXPR(result));
}

// The caller's side of declareplace. gcc would make a copy, but for a type whose size it does not know in advance.
//     {
//         struct place { uint8 bytes[(uint32){ sizeof( struct $3BOX ) }]; };
//         *(struct place*)&TMP$7$3 = ((struct place (*)( int32, double ))F)( 1, 0x1.4p+1 );
//     }
static void writecallinplace(SYMBOLREC *proc, std::string_view place, std::string_view call) {
    plain("{");
    CGENINDENT();
    plain("struct place { uint8 bytes[(uint32){ sizeof( " + CGENTYPETEXT(DT_STRUCT, proc->subtype) + " ) }]; };");
    statement("*(struct place*)" + std::string(place) + " = " + std::string(call) + ";");
    CGENOUTDENT();
    plain("}");
}

static void writecall(SYMBOLREC *proc, std::string call, VREGREC *result, int level) {
    const bool        isinplace = SYMBPROCRESULTISAPART(proc);
    const std::string place = isinplace ? takeplace(result) : "";
    SYMBOLREC        *handler = nullptr;
    if( isinplace ) call = "((struct place (*)( " + CGENPARAMTYPES(proc) + " ))" + call + ")";
    printargs(call, level, handler);
    CGENSTOREWAITING();  // what was computed in front of the call does not see what it changes

    if( isinplace ) {
        writecallinplace(proc, place, call);
    } else {
        std::string &line = CGENOPENLINE();
        if( result ) CGENPRINTREGDECL(line, result);
        line.append(call).append(";");
        CGENCLOSELINE();
    }

    // Whoever takes a label's address may jump there later: gcc must keep what stands behind it.
    if( handler && !(env.targetbits & TARGET_CLANG) )
        statement("__asm__ __volatile__ goto( \"\" : : : \"memory\" : " + std::string(SYMBEMITNAME(handler)) + " );");
}

// gcc is sure that these get no null pointers, also where their count is 0, and would leave out later checks; but not
// when they are called through a pointer. -fno-delete-null-pointer-checks would help, too, but then all numbers that
// begin as 0 could be addresses, and loops over array parameters take up to sixteen times as long.
//     ((void* (*)( void*, int32, uint64 ))memset)( P$1, 0, N$1 );
static std::string calledname(SYMBOLREC *proc) {
    static constexpr std::string_view counting[] = { "fwrite", "memchr", "memcmp", "memcpy", "memmove", "memset" };
    const std::string name(CGENPROCNAME(proc));
    const bool        counts = std::find(std::begin(counting), std::end(counting), name) != std::end(counting);
    return counts ? "((" + CGENPROCPTRTYPE(proc) + ")" + name + ")" : name;
}

static void cemitcall(SYMBOLREC *proc, int64_t, VREGREC *result, int level) {
    writecall(proc, calledname(proc), result, level);
}

static void cemitcallptr(SYMBOLREC *proctype, VREGREC *pointer, VREGREC *result, int64_t, int level) {
    writecall(proctype, "(" + CGENEXPRTEXT(CGENVREGEXPR(pointer)) + ")", result, level);
}

static void cemitloadres(VREGREC *source, VREGREC *result) {
    if( SYMBPROCRESULTISAPART(cgen.proc) ) return statement("return (ZQINPLACE){};");
    CGENASSIGN(result, CGENVREGEXPR(source));
    statement("return " + CGENEXPRTEXT(CGENVREGEXPR(result)) + ";");
}

// ---- memory and variadic lists

// The number or pointer X$ behind &X$ that is cleared as a whole
static bool isnumber(const CGENEXPR *address, const VREGREC *count) {
    if( address->kind != CGEN_UNARY || address->op != OP_ADDROF || address->left->kind != CGEN_SYMBOL
        || count->kind != VREG_IMM )
        return false;
    const DTYPEROW &row = DTYPEROWOF(address->left->type);
    return (row.cls == DTCLASS_INTEGER || row.cls == DTCLASS_FLOAT) && row.size == count->value.i;
}

static void cemitmem(OPCODE op, VREGREC *dest, VREGREC *source, int64_t bytes) {
    if( op != OP_MEMCLEAR && op != OP_MEMMOVE ) return ERRPOSTINTERNAL("_EMITMEM");
    CGENEXPR *first = CGENVREGEXPR(dest);
    // gcc takes up to twice as long for variables whose address is taken.
    if( op == OP_MEMCLEAR && isnumber(first, source) )
        return statement(CGENEXPRTEXT(CGENUOPEXPR(OP_DEREF, first)) + " = 0;");

    CGENEXPR *second = CGENVREGEXPR(source);
    std::string &line = CGENOPENLINE();
    line += op == OP_MEMCLEAR ? "__builtin_memset( " : "__builtin_memcpy( ";
    CGENPRINT(line, first);
    line += op == OP_MEMCLEAR ? ", 0, " : ", ";
    CGENPRINT(line, second);
    if( op == OP_MEMMOVE ) line.append(", ").append(std::to_string(uint64_t(bytes)));
    line += " );";
    CGENCLOSELINE();
}

static void cemitmacro(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    CGENEXPR *first = CGENVREGEXPR(left);
    // Taking an argument moves the list on, so it happens here and not where the value is used.
    if( op == OP_VAARG ) {
        std::string &line = CGENOPENLINE();
        CGENPRINTREGDECL(line, result);
        CGENPRINT(line, CGENMACROEXPR(op, result->type, result->subtype, first, nullptr));
        line += ';';
        return CGENCLOSELINE();
    }
    CGENEXPR *second = right ? CGENVREGEXPR(right) : nullptr;
    statement(CGENEXPRTEXT(CGENMACROEXPR(op, DT_ANY, nullptr, first, second)) + ";");
}

// ---- static initialisers: { { 1, 2 }, { 3, 4 } }

static void endelement() {
    if( cgen.inidepth > 0 ) cgen.initext += ", ";
}

static DTYPE elementtype(const SYMBOLREC *sym) {
    const DTYPE type = DTYPEPLAIN(sym->type);
    return sym->attrib & ATTR_REF ? DTYPEADDPTR(type) : type;
}

static void putelement(SYMBOLREC *sym, CGENEXPR *expr) {
    CGENPRINT(cgen.initext, CGENCASTEXPR(elementtype(sym), sym->subtype, expr));
    endelement();
}

static void cemitvarinibegin(SYMBOLREC *) {
    cgen.initext.clear();
    cgen.inidepth = 0;
}

static void cemitvariniend(SYMBOLREC *var) {
    const std::string text = std::move(cgen.initext);
    CGENVARDECL(false, var, text);
    cgen.initext.clear();
}

static void cemitvarinii(SYMBOLREC *sym, int64_t value) {
    const DTYPE type = elementtype(sym);
    putelement(sym, CGENINTEXPR(type == DT_BOOLEAN ? value != 0 : value, type));
}

static void cemitvarinif(SYMBOLREC *sym, double value) { putelement(sym, CGENFLOATEXPR(value, sym->type)); }
static void cemitvariniofs(SYMBOLREC *sym, SYMBOLREC *target, int64_t ofs) {
    if( !CGENINBODY() ) CGENANNOUNCE(target);
    putelement(sym, CGENOFSEXPR(target, ofs));
}

static void cemitvarinistr(int64_t room, std::string_view text, int64_t length) {
    const std::string characters = TXTDECODEESCAPES(text);
    const int64_t kept = std::max<int64_t>(0, std::min(room, length));
    cgen.initext += CGENSTRLITERAL(std::string_view(characters).substr(0, size_t(kept)));
    endelement();
}

// { L'a', L'\x20AC' }
static void cemitvariniwstr(int64_t room, std::u16string_view text, int64_t length) {
    const std::u32string characters = TXTDECODEESCAPESW(text);
    const size_t count = std::min(characters.size(), size_t(std::max<int64_t>(0, std::min(room, length))));
    cgen.initext += "{ ";
    for( size_t i = 0; i < count; i++ ) {
        if( i > 0 ) cgen.initext += ", ";
        cgen.initext += "L'";
        if( TXTNEEDSESCAPE(characters[i], '\'') )
            CGENHEXESCAPE(cgen.initext, characters[i], 2 * DTYPETB[env.wchartype].size);
        else cgen.initext += char(characters[i]);
        cgen.initext += '\'';
    }
    cgen.initext += " }";
    endelement();
}

static void cemitvarinipad(int64_t) {}

static void cemitvariniscopebegin(SYMBOLREC *, bool) {
    cgen.inidepth++;
    cgen.initext += "{ ";
}

static void cemitvariniscopeend() {
    if( cgen.initext.ends_with(", ") ) cgen.initext.resize(cgen.initext.size() - 2);
    cgen.initext += " }";
    cgen.inidepth--;
    endelement();
}

// ---- compile-time information: words, each with a zero behind it

static void cemitctinfbegin(std::string_view) {
    plain("");
    cgen.ctinftext = "static const char __attribute__((used, section(\"";
    cgen.ctinftext += CORETARGETMACHO() ? "__DATA,zqctinf" : ".zqctinf";
    cgen.ctinftext += "\"))) __zqctinf[] = \"";
}

static void cemitctinfstring(std::string_view plainword) {
    const std::string word = TXTESCAPEOUT(plainword);
    // A digit would belong to the escape before it.
    if( !word.empty() && word[0] >= '0' && word[0] <= '7' && cgen.ctinftext.ends_with("\\0") ) cgen.ctinftext += "00";
    cgen.ctinftext.append(word).append("\\0");
}

static void cemitctinfend() {
    if( cgen.ctinftext.ends_with("\\0") ) cgen.ctinftext.resize(cgen.ctinftext.size() - 2);
    plain(cgen.ctinftext + "\";");
    cgen.ctinftext.clear();
}

// ---- the table; slots that the tree never reaches with C stay null

const IRBACKENDTB IRCBACKEND = {
    .INIT = cinit,
    .END = cend,
    .EMITBEGIN = cemitbegin,
    .EMITEND = cemitend,
    .GETOPTIONVALUE = IRGETOPTIONVALUE,
    .SUPPORTSOP = csupportsop,
    .PROCALLOCARG = nullptr,
    .PROCALLOCLOCAL = nullptr,
    .PROCALLOCSTATICVARS = CGENPROCALLOCSTATICVARS,
    .EMITCONVERT = CGENEMITCONVERT,
    .EMITLABEL = cemitlabel,
    .EMITQUEUEDLABEL = cemitlabel,
    .EMITPROCBEGIN = cemitprocbegin,
    .EMITPROCEND = cemitprocend,
    .EMITSTATEMENTEND = cemitstatementend,
    .EMITCALLARG = IRQUEUEARG,
    .EMITASMLINE = CGENEMITASMLINE,
    .EMITCOMMENT = cemitcomment,
    .EMITBOP = CGENEMITBOP,
    .EMITUOP = CGENEMITUOP,
    .EMITSTORE = CGENEMITSTORE,
    .EMITSPILLREGS = CGENSTOREWAITING,
    .EMITLOAD = cload,
    .EMITLOADRES = cemitloadres,
    .EMITADDR = CGENEMITADDR,
    .EMITCALL = cemitcall,
    .EMITCALLPTR = cemitcallptr,
    .EMITSTACKPAD = nullptr,
    .EMITJUMPPTR = cemitjumpptr,
    .EMITBRANCH = cemitbranch,
    .EMITJMPTB = cemitjmptb,
    .EMITMEM = cemitmem,
    .EMITMACRO = cemitmacro,
    .EMITSCOPEBEGIN = cemitscopebegin,
    .EMITSCOPEEND = cemitscopeend,
    .EMITDECL = CGENEMITDECL,
    .EMITDBG = cemitdbg,
    .EMITVARINIBEGIN = cemitvarinibegin,
    .EMITVARINIEND = cemitvariniend,
    .EMITVARINII = cemitvarinii,
    .EMITVARINIF = cemitvarinif,
    .EMITVARINIOFS = cemitvariniofs,
    .EMITVARINISTR = cemitvarinistr,
    .EMITVARINIWSTR = cemitvariniwstr,
    .EMITVARINIPAD = cemitvarinipad,
    .EMITVARINISCOPEBEGIN = cemitvariniscopebegin,
    .EMITVARINISCOPEEND = cemitvariniscopeend,
    .EMITZQCTINFBEGIN = cemitctinfbegin,
    .EMITZQCTINFSTRING = cemitctinfstring,
    .EMITZQCTINFEND = cemitctinfend,
    .NEWVREGREG = IRNEWVREGREG,
    .NEWVREGIMM = IRNEWVREGIMM,
    .NEWVREGIMMF = IRNEWVREGIMMF,
    .NEWVREGVAR = IRNEWVREGVAR,
    .NEWVREGIDX = IRNEWVREGIDX,
    .NEWVREGPTR = IRNEWVREGPTR,
    .NEWVREGOFS = IRNEWVREGOFS,
    .SETVREGDATATYPE = IRSETVREGDATATYPE,
};
