/*
 * Builds the names that symbols carry in the emitted code. SYMBEMITNAME is the way in: it returns
 * the name stored in the symbol or picks a builder by kind, which puts together prefixes, nested
 * names and type codes after the Itanium C++ scheme and stores the result. While one name is
 * built, its components are recorded in a shared list so that later parts can refer back to them
 * by number; the list has to be empty again before the next name begins. The same shared state
 * holds the counters for temporaries, labels and numbered locals.
 */
#include "symbols/linker-name.h"

#include <iterator>
#include <vector>

#include "core/text.h"
#include "symbols/operator.h"
#include "symbols/proc.h"
#include "symbols/var.h"

namespace {
// A component of the name being built that later ones may refer to: S_, S0_, S1_ ...
struct SUBSTITUTION {
    DTYPE      type;
    SYMBOLREC *subtype;
};
}

static struct {
    unsigned temps, clabels, proflabels;  // unique names, numbered from 0 in every module
    std::vector<SUBSTITUTION> substitutions;
    // These two run on through all modules. LOCAL types keep names of their own by it, even when the
    // procedure that held an earlier one is gone.
    unsigned localvars, localnames = 1;
} names;

void SYMBNAMESINIT() {
    names.temps = names.clabels = names.proflabels = 0;
    names.substitutions.clear();
}

void SYMBNAMESEND() { names.substitutions.clear(); }

static bool isforc() { return env.backendbits & BACKEND_CNAMES; }

// ---- unique names

std::string SYMBMAKETEMPNAME(bool force) {
    // The number is drawn before the spelling is chosen, so the three forms share one sequence and
    // `force` changes nothing but the prefix.
    const unsigned number = names.temps++;
    if( force ) return "Lt_" + TXTHEX4OR8(number);
    if( isforc() ) return "tmp$" + std::to_string(number);
    return (env.backendbits & BACKEND_LOCALTEMPS ? ".Lt_" : "Lt_") + TXTHEX4OR8(number);
}

std::string SYMBMAKELABELNAME() {
    if( isforc() ) return "label$" + std::to_string(names.clabels++);
    // Outside C, labels draw from the counter of the temporaries; the differing prefixes keep the
    // two kinds apart. In C they have a counter of their own.
    return (CORETARGETMACHO() ? "L_" : ".L_") + TXTHEX4OR8(names.temps++);
}

std::string SYMBNEXTPROFLABEL() { return "LP_" + TXTHEX4OR8(names.proflabels++); }

// Must come before the first SYMBEMITNAME of the symbol if the emitted name is to follow, since a
// stored emitname is neither cleared nor rebuilt here.
void SYMBRENAME(SYMBOLREC *sym, std::string_view name) {
    sym->name = SYMBNAME::store(name);
}

// ---- pieces of mangled names

static bool isglobal(const SYMBOLREC *ns) { return ns == &symb.globalns; }

static std::string_view aliasorname(const SYMBOLREC *sym) { return sym->alias.empty() ? sym->name : sym->alias; }

void SYMBRESETSUBSTLIST() { names.substitutions.clear(); }

static void SYMBSUBSTADD(DTYPE type, SYMBOLREC *subtype) { names.substitutions.push_back({ type, subtype }); }

// The first component is S_, the second S0_: from there on the number counts in base 36.
static void SYMBAPPENDSUBSTREF(std::string &text, size_t id) {
    // Digits are written backwards from the end of the buffer, and id 0 writes none. Id 1 gives
    // number 0 and thus S0_; id 37 gives 36, which writes "0", then "1", and ends as S10_. The
    // do-while is needed so that number 0 still yields a digit.
    char digits[16], *digit = digits + sizeof digits;
    if( id > 0 ) {
        size_t number = id - 1;
        do *--digit = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[number % 36];
        while( number /= 36 );
    }
    text += 'S';
    text.append(digit, digits + sizeof digits - digit);
    text += '_';
}

static bool substituted(std::string &text, DTYPE type, const SYMBOLREC *subtype) {
    for( size_t id = 0; id < names.substitutions.size(); id++ ) {
        // Type and subtype must both be equal, the subtype by address. The position in the list is
        // the number of the reference, so components have to be added in the order in which the
        // scheme counts them.
        if( names.substitutions[id].type != type || names.substitutions[id].subtype != subtype ) continue;
        SYMBAPPENDSUBSTREF(text, id);
        return true;
    }
    return false;
}

std::string_view SYMBBUILTINTYPECODE(DTYPE type, bool &substitutable) {
    // Indexed by the base type, so the order must follow the DTYPE values. An entry left out at
    // the end would be a null pointer, not an empty string.
    static constexpr const char *codes[DT_COUNT] = {
        /* any, boolean, byte, ubyte, zstring */   "v", "b", "a", "h", "c",
        /* short, ushort, wstring */               "s", "t", "w",
        /* integer, uinteger, enum */              "l", "m", "l",
        /* long, ulong, longint, ulongint */       "i", "j", "x", "y",
        /* single, double, string, fixed string */ "f", "d", "8ZQSTRING", "",
        /* va_list */                              "c",
        /* the rest has no code of its own */      "", "", "", "", "", ""
    };
    const DTBASE base = DTYPEBASE(type), alias = DTYPEALIAS(type);
    // One-letter codes are not entered in the substitution list; names with a length, such as
    // 8ZQSTRING, are. The caller learns here which of the two it got.
    substitutable = base == DT_STRING;
    if( base == DT_STRING ) return codes[base];

    // INTEGER is C's long; where that is too short, it is a type that only this compiler has
    if( base == DT_INTEGER || base == DT_UINTEGER ) {
        if( !CORETARGET64BIT() || (env.targetbits & TARGET_UNIX) ) return codes[base];
        // On 64-bit Windows a plain INTEGER becomes u7INTEGER, which does count as a component.
        // One that carries an alias type falls through to the last line and takes the code of that
        // alias.
        if( alias == DT_ANY ) {
            substitutable = true;
            return base == DT_INTEGER ? "u7INTEGER" : "u8UINTEGER";
        }
    }
    return codes[alias != DT_ANY ? alias : base];
}

static void SYMBAPPENDSOURCENAME(std::string &text, SYMBOLREC *sym) {
    std::string name(aliasorname(sym));
    // The suffix is added before the length is taken, because the length has to cover it: if the
    // first LOCAL type written is FOO, it becomes 5FOO$1.
    if( sym->attrib & ATTR_LOCAL ) name += "$" + std::to_string(names.localnames++);
    text += std::to_string(name.size());
    text += name;

    // a descriptor type is a template over its element type
    if( sym->kind == SYMB_STRUCT && (sym->attrib & ATTR_DESCRIPTOR) ) {
        const auto [type, subtype] = SYMBGETDESCTYPEARRAYDTYPE(sym);
        text += 'I';
        SYMBAPPENDTYPECODE(text, type, subtype, MANGLECTX_CONST);
        text += 'E';
    }
}

static void appendsourcenames(std::string &text, SYMBOLREC *ns) {
    if( isglobal(ns) ) return;
    // The recursion goes to the parent first, so the outermost namespace is written first.
    appendsourcenames(text, SYMBNAMESPACEOF(ns));
    SYMBAPPENDSOURCENAME(text, ns);
}

static void SYMBNESTEDNAMEPREFIX(std::string &text, SYMBOLREC *ns, bool registerns, bool isconst) {
    if( !ns || isglobal(ns) ) return;
    if( registerns ) {
        // The scratch text is thrown away; the call is made for its side effect of entering the
        // namespace and its parents in the substitution list. A procedure FOO in NS with a
        // by-value parameter of type NS.BAR can then end in NS_3BARE, where S_ stands for NS.
        // Variables pass false, as no parameter types follow their name.
        std::string scratch;
        SYMBAPPENDTYPECODE(scratch, ns->type, ns, MANGLECTX_NONE);
    }
    // Opens a group that the caller must close with 'E', under the same condition that the
    // namespace is not the global one.
    text += isconst ? "NK" : "N";
    appendsourcenames(text, ns);
}

// A variadic list that is a record in C travels as an array of one of it, or as std::__va_list.
static void appendlistprefix(std::string &text, VALISTKIND kind, unsigned context) {
    // The context bits were set by the P and R branches of SYMBAPPENDTYPECODE. Behind a pointer or
    // reference the array keeps its form, while by value it decays to a pointer as in C.
    if( kind == VALIST_X86_64_RECORD ) text += context & (MANGLECTX_PTR | MANGLECTX_REF) ? "A1_" : "P";
    else if( kind == VALIST_AARCH64_RECORD || kind == VALIST_ARM_RECORD ) text += "St";
}

static void appendqualified(std::string &text, SYMBOLREC *sym, unsigned context) {
    SYMBOLREC *ns = SYMBNAMESPACEOF(sym);
    // Inside a prefix the components run on without a group of their own. For type IN within OUT
    // within NS, only the outermost call writes the brackets: N2NS3OUT2INE.
    const bool closed = !isglobal(ns) && !(context & MANGLECTX_PREFIX);
    if( closed ) text += 'N';
    if( !isglobal(ns) ) SYMBAPPENDTYPECODE(text, ns->type, ns, MANGLECTX_PREFIX);
    SYMBAPPENDSOURCENAME(text, sym);
    if( closed ) text += 'E';
}

static void SYMBAPPENDPARAMLIST(std::string &text, SYMBOLREC *proc, bool skipinstance);

static void appendfunctiontype(std::string &text, SYMBOLREC *proc) {
    text += 'F';
    const DTYPE byref = proc->pattrib & PATTR_RETURNBYREF ? DT_BYREF : 0;
    // The return type is part of a function type, though SYMBPROCEMITNAME leaves it out of a
    // procedure's own name. A procedure type without result and parameters gives FvvE.
    SYMBAPPENDTYPECODE(text, proc->type | byref, proc->subtype, MANGLECTX_CONST);
    SYMBAPPENDPARAMLIST(text, proc, false);
    text += 'E';
}

void SYMBAPPENDTYPECODE(std::string &text, DTYPE type, SYMBOLREC *subtype, unsigned context) {
    // a type that is declared later has the name that it will have then
    if( DTYPEBASE(type) == DT_FWDREF ) type = (type & ~DT_BASEMASK) | DT_STRUCT;
    // a value's own constness is none of its caller's business
    if( !(context & MANGLECTX_CONST) && !(type & DT_BYREF) ) type &= ~DT_CONST;
    // The lookup has to follow both adjustments above, since entries match on the exact type: a
    // forward reference would otherwise miss the entry of its struct, and a dropped const would
    // still count.
    if( substituted(text, type, subtype) ) return;

    if( type & DT_BYREF ) {
        text += 'R';
        // From here inwards constness belongs to the signature, so MANGLECTX_CONST is passed down.
        // The component is added after the recursion, because inner ones are numbered first: a
        // pointer to const zstring writes PKc, with Kc as S_ and the whole as S0_, so the same
        // parameter again is just S0_.
        SYMBAPPENDTYPECODE(text, type & ~DT_BYREF, subtype, context | MANGLECTX_CONST | MANGLECTX_REF);
        return SYMBSUBSTADD(type, subtype);
    }
    if( DTYPEISCONST(type) ) {
        text += 'K';
        SYMBAPPENDTYPECODE(text, type & ~DT_CONST, subtype, context);
        return SYMBSUBSTADD(type, subtype);
    }
    if( DTYPEISPTR(type) ) {
        text += 'P';
        SYMBAPPENDTYPECODE(text, DTYPEDROPPTR(type), subtype, context | MANGLECTX_CONST | MANGLECTX_PTR);
        return SYMBSUBSTADD(type, subtype);
    }
    if( DTYPEBASE(type) == DT_STRUCT && DTYPEALIAS(type) == DT_VALIST ) {
        if( VALISTKIND kind = SYMBGETVALISTTYPE(type, subtype) ) {
            appendlistprefix(text, kind, context);
            type &= ~DT_ALIASMASK;
        }
    }

    switch( DTYPEBASE(type) ) {
    case DT_STRUCT: case DT_ENUM:
        appendqualified(text, subtype, context);
        break;
    case DT_NAMESPACE:
        // The global namespace writes nothing and must not take a number in the list either.
        if( isglobal(subtype) ) return;
        if( !isglobal(SYMBNAMESPACEOF(subtype)) )
            SYMBAPPENDTYPECODE(text, SYMBNAMESPACEOF(subtype)->type, SYMBNAMESPACEOF(subtype));
        SYMBAPPENDSOURCENAME(text, subtype);
        break;
    case DT_FUNCTION:
        appendfunctiontype(text, subtype);
        break;
    default: {
        bool substitutable;
        text += SYMBBUILTINTYPECODE(type, substitutable);
        // Plain built-in codes leave without being added; an entry for them would shift the
        // numbers of later references.
        if( !substitutable ) return;
        break;
    }
    }
    SYMBSUBSTADD(type, subtype);
}

static void SYMBAPPENDPARAMCODE(std::string &text, SYMBOLREC *param) {
    switch( param->param.mode ) {
    case PARAMMODE_BYVAL:  return SYMBAPPENDTYPECODE(text, param->type, param->subtype);
    case PARAMMODE_BYREF:  return SYMBAPPENDTYPECODE(text, param->type | DT_BYREF, param->subtype);
    case PARAMMODE_BYDESC:
        // A descriptor is passed as a reference to its struct type, whose code names the element
        // type as a template argument.
        return SYMBAPPENDTYPECODE(text, DT_STRUCT | DT_BYREF, param->param.desctype, MANGLECTX_CONST);
    case PARAMMODE_VARARG: text += 'z'; return;
    default:               return;
    }
}

static void SYMBAPPENDPARAMLIST(std::string &text, SYMBOLREC *proc, bool skipinstance) {
    SYMBOLREC *param = proc->proc.params.head;
    // The instance is implied by the nested name, so it is left out of a method's list; function
    // types keep it as an ordinary parameter. The test for an empty list comes after the skip, so
    // a method with no other parameter still gets 'v'.
    if( param && skipinstance && (param->attrib & ATTR_INSTANCEPARAM) ) param = param->next;
    if( !param ) text += 'v';
    for( ; param; param = param->next ) SYMBAPPENDPARAMCODE(text, param);
}

// `op` is an OPCODE. Empty: the operator has no code.
static std::string_view SYMBOPERATORCODE(int op, int params) {
    // Indexed by OPCODE, so rows must stay in its order. Codes that begin with 'v' are vendor
    // operators: a digit for the operands, then length and name, so v24idiv is a two-operand
    // "idiv" of four letters.
    static constexpr const char *codes[] = {
        /* LET */         "aS",
        /* += to &= */    "pL", "mI", "mL", "dV", "v28selfidiv", "rM", "aN", "oR", "aA", "oO", "eO",
                          "v27selfeqv", "v27selfimp", "lS", "rS", "v27selfpow", "v27selfcat",
        /* NEW, DELETE */ "nw", "na", "dl", "da",
        /* @ [] */        "ad", "ix",
        /* FOR to CAST */ "", "", "", "",
        /* + to & */      "pl", "mi", "ml", "dv", "v24idiv", "rm", "an", "or", "aa", "oo", "eo",
                          "v23eqv", "v23imp", "ls", "rs", "v23pow", "v23cat",
        /* = to IS */     "eq", "gt", "lt", "ne", "ge", "le", "",
        /* NOT to NEG */  "co", "", "ps", "ng",
        /* HADD to ATN */ "", "v13abs", "v13sgn", "v13sin", "v14asin", "v13cos", "v14acos", "v13tan", "v13atn",
        /* ATN2 to EXP */ "", "v13sqr", "", "", "v13log", "v13exp",
        /* INT to LEN */  "v13int", "v13fix", "v14frac", "v13len",
        /* CONVFD2FS */   "", "",
        /* * -> */        "de", "pt",
        /* NEW, DELETE */ "nw", "na", "dl", "da",
    };
    // Catches an opcode that was added or removed without its row, but not two rows in the wrong
    // order.
    static_assert(std::size(codes) == OP_DELVEC + 1);
    switch( op ) {
    // These three depend on the parameter count, so their rows in the table are empty. With the
    // larger count the operand digit is one below it: FOR with 2 parameters gives v13for.
    case OP_FOR:  return params == 2 ? "v13for" : "v03for";
    case OP_STEP: return params == 2 ? "v14step" : "v04step";
    case OP_NEXT: return params == 3 ? "v24next" : "v14next";
    default:      return op >= 0 && op <= OP_DELVEC ? codes[op] : "";
    }
}

// ---- whole names

static bool SYMBISMANGLED(const SYMBOLREC *sym) {
    // The order of the tests matters: an explicit C++ mangling wins even for runtime library
    // symbols. Without it, names are mangled where the plain one could clash, in a namespace or
    // among overloads.
    if( sym->mangling == MANGLING_CPP ) return true;
    if( sym->stats & STAT_RTL ) return false;
    const bool isproc = sym->kind == SYMB_PROC;
    if( isproc && (sym->stats & STAT_EXCLPARENT) ) return false;
    if( sym->mangling == MANGLING_RTLIB && !(sym->attrib & ATTR_GENERATED) ) return false;
    return !isglobal(SYMBNAMESPACEOF(sym)) || (isproc && (sym->pattrib & PATTR_OVERLOADED));
}

bool SYMBLEADINGUNDERSCORE() { return !isforc() && env.underscore; }

void SYMBSETEMITNAME(SYMBOLREC *sym, std::string_view name) { sym->emitname = SYMBNAME::store(name); }

// ---- types: N2NS3FOOE

static void emittypename(SYMBOLREC *sym) {
    SYMBOLREC *ns = SYMBNAMESPACEOF(sym);
    std::string text;
    // The namespace is registered because a descriptor type writes its element type after it,
    // which may refer back.
    SYMBNESTEDNAMEPREFIX(text, ns, true, false);
    SYMBAPPENDSOURCENAME(text, sym);
    if( !isglobal(ns) ) text += 'E';
    SYMBSETEMITNAME(sym, text);
}

// ---- variables

static constexpr unsigned ATTR_LINKED = ATTR_SHARED | ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC;

static std::string_view suffixcode(const SYMBOLREC *var) {
    if( !(var->attrib & ATTR_SUFFIXED) ) return "";
    bool substitutable;
    return SYMBBUILTINTYPECODE(DTYPEBASE(var->type), substitutable);
}

// X$, and X$l$ for X%: names of variables never meet those of procedures and registers
static std::string linkedvarname(const SYMBOLREC *var) {
    std::string text(var->mangling == MANGLING_DEFAULT ? var->name : aliasorname(var));
    if( var->mangling == MANGLING_DEFAULT ) text += '$';
    if( var->attrib & ATTR_SUFFIXED ) (text += suffixcode(var)) += '$';
    return text;
}

static std::string numberedlocal(const SYMBOLREC *var) {
    std::string text(var->name);
    text += suffixcode(var);
    return text + "." + std::to_string(names.localvars++);
}

bool SYMBISFILELEVEL(const SYMBOLREC *var) {
    // A descriptor follows its array, so that both get the same answer.
    if( (var->attrib & ATTR_DESCRIPTOR) && var->var.array ) var = var->var.array;
    return (var->attrib & ATTR_STATIC) && !(var->attrib & ATTR_REF) && SYMBHASDTOR(var);
}

static std::string localvarname(const SYMBOLREC *var) {
    if( !isforc() ) return numberedlocal(var);
    // Such a static takes a number from the temporaries instead of the name with its scope.
    if( SYMBISFILELEVEL(var) ) return SYMBMAKETEMPNAME();
    // X$2, in EXTERN blocks as well: the bare name could be a word of C or hide a procedure
    std::string text(var->name);
    text += '$';
    if( var->attrib & ATTR_SUFFIXED ) (text += suffixcode(var)) += '$';
    text += std::to_string(var->scope);
    // A procedure that errors enter anew is one block.
    const bool isinblock = var->symtb->owner->kind == SYMB_SCOPE;
    // Blocks no longer keep equal names apart in such a procedure, so a variable of an inner block
    // also gets a running number, as in X$2$5.
    if( isinblock && SYMBPROCEXTRA(env.place.proc)->flags & PROCEXT_ERRORHANDLER )
        text.append("$").append(std::to_string(names.localvars++));
    return text;
}

static std::string variableprefix(const SYMBOLREC *var) {
    if( !(var->attrib & (ATTR_LINKED | ATTR_STATIC)) ) return "";

    std::string text = SYMBLEADINGUNDERSCORE() ? "_" : "";
    // the import library's pointer to the variable; 32-bit targets put one more underscore in front of all names
    if( (var->attrib & ATTR_IMPORT) && (env.targetbits & TARGET_WINDOWSAPI) ) {
        // With the leading underscore a 32-bit import starts with "_" and "_imp__", together
        // "__imp__"; on 64-bit targets the import part alone is "__imp_".
        text += CORETARGET64BIT() ? "__imp_" : "_imp__";
    }
    return text;
}

static std::string_view SYMBVAREMITNAME(SYMBOLREC *var) {
    // What stays inside the module's main procedure is a local there, in EXTERN "c++" blocks too.
    const bool mangled = (var->attrib & (ATTR_LINKED | ATTR_STATIC)) && var->scope == 0 && SYMBISMANGLED(var);
    SYMBOLREC *ns = SYMBNAMESPACEOF(var);

    std::string text = variableprefix(var);
    if( mangled ) {
        text += "_Z";
        if( var->stats & STAT_RTTITABLE ) text += "TS";
        else if( var->stats & STAT_VTABLE ) text += "TV";
        // For type information and virtual tables the nested name is the whole name: `base` stays
        // empty below, and only the closing 'E' is still added.
        SYMBNESTEDNAMEPREFIX(text, ns, false, false);
    }

    std::string base;
    if( var->stats & (STAT_RTTITABLE | STAT_VTABLE) ) base = "";
    else if( var->stats & STAT_HASALIAS ) base = var->alias;
    else if( (var->attrib & ATTR_LINKED) || mangled ) base = linkedvarname(var);
    else base = localvarname(var);

    // The length counts what linkedvarname added: variable FOO in namespace NS becomes
    // _ZN2NS4FOO$E.
    if( !base.empty() && mangled ) text += std::to_string(base.size());
    text += base;
    if( mangled && !isglobal(ns) ) text += 'E';
    SYMBSETEMITNAME(var, text);
    return var->emitname;
}

// ---- procedures

namespace {
// One row stands for a run of words, with both ends included: "r", "d", 8, 15 gives r8d to r15d.
struct NUMBEREDWORDS {
    const char *before, *after;
    int         first, last;
};
}

static void addnumbered(WORDSET &words, std::initializer_list<NUMBEREDWORDS> rows) {
    for( const NUMBEREDWORDS &row : rows )
        for( int i = row.first; i <= row.last; i++ ) words.insert(row.before + std::to_string(i) + row.after);
}

// Adds to the set without clearing it. The words are in lower case, so a lookup must lower its key
// first, as isassemblerword does.
void SYMBADDREGISTERS(WORDSET &words) {
    words.insert({
        "al", "ah", "ax", "eax", "rax", "bl", "bh", "bx", "ebx", "rbx",
        "cl", "ch", "cx", "ecx", "rcx", "dl", "dh", "dx", "edx", "rdx",
        "di", "dil", "edi", "rdi", "si", "sil", "esi", "rsi",
        "bp", "bpl", "ebp", "rbp", "sp", "spl", "esp", "rsp", "eip", "rip",
        "axl", "bxl", "cxl", "dxl", "st", "cs", "ds", "es", "fs", "gs", "ss",
        "word", "dword", "qword", "fword", "mmword", "oword", "tbyte", "xmmword", "ymmword", "zmmword",
        "eq", "ge", "gt", "le", "lt", "ne",
    });
    addnumbered(words, {
        { "r", "", 8, 15 },  { "r", "b", 8, 15 },  { "r", "w", 8, 15 },  { "r", "d", 8, 15 },
        { "mm", "", 0, 7 },  { "xmm", "", 0, 15 }, { "ymm", "", 0, 15 }, { "zmm", "", 0, 31 }, { "dr", "", 0, 7 },
    });
}

// What no procedure may be called in the syntax that writes registers without "%": newer registers and
// operators too, which inline assembly leaves to the program.
static WORDSET assemblerwords() {
    WORDSET words = { "byte", "short", "shl", "shr", "near", "far", "offset", "flat" };
    SYMBADDREGISTERS(words);
    addnumbered(words, {
        { "xmm", "", 16, 31 }, { "ymm", "", 16, 31 }, { "tmm", "", 0, 7 }, { "dr", "", 8, 15 },
        { "cr", "", 0, 15 },   { "k", "", 0, 7 },     { "bnd", "", 0, 3 },    { "db", "", 0, 15 },  { "tr", "", 0, 7 },
    });
    return words;
}

static bool isassemblerword(std::string_view name) {
    // Built on the first call and kept from then on.
    static const WORDSET words = assemblerwords();
    return words.count(TXTLOWERCOPY(name)) != 0;
}

static void appendsized(std::string &text, std::string_view name, bool mangled, size_t further = 0) {
    // `further` counts characters that the caller appends afterwards. The length stands in front
    // of the name, so it has to include them already: the getter of property FOO gives
    // 10FOO__get__.
    if( mangled ) text += std::to_string(name.size() + further);
    text += name;
}

static void appendprocname(std::string &text, SYMBOLREC *proc, bool mangled) {
    // An explicit alias comes first and replaces even the codes of operators, constructors and
    // destructors.
    if( proc->stats & STAT_HASALIAS ) return appendsized(text, proc->alias, mangled);

    if( proc->pattrib & PATTR_OPERATOR ) {
        const int op = SYMBPROCEXTRA(proc)->op;
        if( op != OP_CAST ) {
            text += SYMBOPERATORCODE(op, proc->proc.paramcount);
            return;
        }
        // A cast is told apart by its target type, so that type is written in place of a fixed
        // operator code.
        text += "cv";
        return SYMBAPPENDTYPECODE(text, proc->type, proc->subtype);
    }
    if( proc->pattrib & PATTR_CONSTRUCTOR ) { text += "C1"; return; }
    if( proc->pattrib & PATTR_DESTRUCTOR0 ) { text += "D0"; return; }
    if( proc->pattrib & PATTR_DESTRUCTOR1 ) { text += "D1"; return; }

    const std::string_view name = proc->mangling == MANGLING_DEFAULT ? proc->name : aliasorname(proc);
    if( proc->pattrib & PATTR_PROPERTY ) {
        // A property without a result is the setter. The pointer test is needed because ANY PTR
        // has the same base type and is a real result.
        const std::string_view kind = DTYPEBASE(proc->type) == DT_ANY && !DTYPEISPTR(proc->type)
                                          ? "__set__" : "__get__";
        appendsized(text, name, mangled, kind.size());
        text += kind;
        return;
    }
    appendsized(text, name, mangled);
    // Without the suffix the assembler would read a procedure called EAX as the register. Mangled
    // names need none, as they start with _Z.
    if( !mangled && proc->mangling == MANGLING_DEFAULT && CORETARGETX86() && isassemblerword(name) ) text += '$';
}

static std::string_view SYMBPROCEMITNAME(SYMBOLREC *proc) {
    const bool mangled = SYMBISMANGLED(proc);
    const CALLCONV conv = proc->proc.conv;
    // Fastcall names start with '@' where others have the underscore, and with stdcall they share
    // the size at the end. For 8 bytes of arguments, FOO becomes _FOO@8 as stdcall and @FOO@8 as
    // fastcall when leading underscores are on.
    const bool msfastcall = conv == CALLCONV_FASTCALL && (env.targetbits & TARGET_SIZEDNAMES);
    const bool decorated = !isforc() && CORECPUFAMILY() == FAMILY_X86 && (conv == CALLCONV_STDCALL || msfastcall);

    std::string text;
    if( SYMBLEADINGUNDERSCORE() ) text += msfastcall ? '@' : '_';
    // An operator gets _Z even when it is not mangled otherwise, since what follows is an operator
    // code and not a name.
    if( mangled || (proc->pattrib & PATTR_OPERATOR) ) text += "_Z";

    SYMBOLREC *ns = SYMBNAMESPACEOF(proc);
    if( mangled ) SYMBNESTEDNAMEPREFIX(text, ns, true, proc->attrib & ATTR_CONST);
    appendprocname(text, proc, mangled);
    if( mangled ) {
        if( !isglobal(ns) ) text += 'E';
        SYMBAPPENDPARAMLIST(text, proc, true);
    }
    if( decorated ) text += "@" + std::to_string(SYMBPROCARGSIZE(proc));
    SYMBSETEMITNAME(proc, text);
    return proc->emitname;
}

// ---- any symbol

std::string_view SYMBEXPORTNAME(SYMBOLREC *proc) {
    const std::string_view name = SYMBEMITNAME(proc);
    // The comparison yields 0 or 1, the number of characters to cut. The first character is tested
    // because a fastcall name can start with '@', which has to stay.
    return name.substr(env.underscore && name[0] == '_');
}

std::string_view SYMBEMITNAME(SYMBOLREC *sym) {
    // Storing the name is more than a saving: numbered locals and temporaries draw a new number
    // whenever they are built, so a second build would give the same symbol another name.
    if( !sym->emitname.empty() ) return sym->emitname;
    switch( sym->kind ) {
    case SYMB_VAR:  SYMBVAREMITNAME(sym); break;
    case SYMB_PROC: SYMBPROCEMITNAME(sym); break;
    case SYMB_NAMESPACE: case SYMB_ENUM: case SYMB_STRUCT: case SYMB_CLASS: case SYMB_FWDREF:
        emittypename(sym);
        break;
    default:
        return sym->alias;
    }
    // References count within one name only, so a leftover component would give the next symbol
    // wrong numbers.
    SYMBRESETSUBSTLIST();

    // Periods can come from numbered locals as well as from the source: X.7 becomes X$7.
    if( CORELANGHAS(LANG_PERIODS) && std::string_view(sym->emitname).find('.') != std::string_view::npos ) {
        std::string text(sym->emitname);
        TXTSUBSTCHAR(text, '.', '$');
        SYMBSETEMITNAME(sym, text);
    }
    return sym->emitname;
}

std::string_view SYMBDEBUGINFONAME(SYMBOLREC *sym) {
    const bool istype = sym->kind == SYMB_NAMESPACE || sym->kind == SYMB_ENUM || sym->kind == SYMB_STRUCT
                        || sym->kind == SYMB_CLASS;
    // Mangled procedures and variables appear under their full emitted name, but types under their
    // alias or plain name. Unmangled symbols keep the source name, except descriptor structs,
    // which prefer their alias.
    if( SYMBISMANGLED(sym) ) return istype ? aliasorname(sym) : SYMBEMITNAME(sym);
    return sym->kind == SYMB_STRUCT && (sym->attrib & ATTR_DESCRIPTOR) ? aliasorname(sym) : sym->name;
}
