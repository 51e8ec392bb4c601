// Expressions of the C emitter: operations on virtual registers become C expressions, nested as deep
// as the source wrote them.
//
// A register's value is printed where it is first used, and only there. Some are stored in a variable
// before that: results of calls at once, so that calls keep their order, what reads memory in front of
// the next call, and what is nested too deep.

#include "backend/c/cgen.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>

#include "ast/room.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "core/text.h"
#include "symbols/linker-name.h"
#include "symbols/var.h"

// Offsets are added to pointers of this type, since C scales an addition by the size of what is
// pointed to: on an int32 pointer, + 4 would move 16 bytes instead of 4.
constexpr DTYPE DT_BYTEPTR = DTYPEPTRTO(DT_UBYTE);
// Compared with a node's depth in CGENASSIGN. A deeper value goes to a C variable at once, and
// whatever uses it starts again from a leaf of depth 1.
constexpr int   MAX_NESTING = 200;  // gcc's stack ends somewhere above 20,000

static bool isfloat(DTYPE type) { return DTYPEROWOF(type).cls == DTCLASS_FLOAT; }
static bool isboolean(DTYPE type) { return DTYPEPLAIN(type) == DT_BOOLEAN; }

// ---- nodes

static CGENEXPR *newexpr(CGENKIND kind, DTYPE type, SYMBOLREC *subtype = nullptr, CGENEXPR *left = nullptr,
                         CGENEXPR *right = nullptr) {
    // Fields that belong to one kind only, such as op, sym, text, reg or value, are left to the
    // caller, which must set them before the node is printed.
    CGENEXPR *expr = LISTTAKENODE(cgen.exprs);
    expr->kind = kind;
    expr->type = type;
    expr->subtype = subtype;
    expr->left = left;
    expr->right = right;
    expr->isanywhere = false;
    // A leaf has depth 1, and an operator over operands of depth 3 and 5 has depth 6.
    expr->depth = uint16_t(1 + std::max(left ? left->depth : 0, right ? right->depth : 0));
    return expr;
}

static void freenode(CGENEXPR *expr) { LISTDROPNODE(cgen.exprs, expr); }

// For trees that are given up without being printed. CGENPRINT frees what it prints, so a tree
// ends in one of the two, never in both.
static void freetree(CGENEXPR *expr) {
    if( !expr ) return;
    freetree(expr->left);
    freetree(expr->right);
    freenode(expr);
}

// The node goes, its operand stays.
static CGENEXPR *unwrap(CGENEXPR *expr) {
    CGENEXPR *inner = expr->left;
    freenode(expr);
    return inner;
}

CGENEXPR *CGENTEXTEXPR(DTYPE type, SYMBOLREC *subtype, std::string_view text) {
    CGENEXPR *expr = newexpr(CGEN_TEXT, type, subtype);
    expr->text = text;
    return expr;
}

// Only the size and sign of the type count: a signed byte gives a DT_LONG constant. The value
// keeps its 64 bits here and is cut to its width by printinteger.
CGENEXPR *CGENINTEXPR(int64_t value, DTYPE type) {
    const DTYPEROW &row = DTYPEROWOF(type);
    const DTYPE     result = row.size == 8 ? (row.issigned ? DT_LONGINT : DT_ULONGINT)
                                           : (row.issigned ? DT_LONG : DT_ULONG);
    CGENEXPR       *expr = newexpr(CGEN_CONST, result);
    expr->value.i = value;
    return expr;
}

CGENEXPR *CGENFLOATEXPR(double value, DTYPE type) {
    CGENEXPR *expr = newexpr(CGEN_CONST, DTYPEPLAIN(type));
    expr->value.f = value;
    return expr;
}

CGENEXPR *CGENMACROEXPR(OPCODE op, DTYPE type, SYMBOLREC *subtype, CGENEXPR *left, CGENEXPR *right) {
    CGENEXPR *expr = newexpr(CGEN_MACRO, type, subtype, left, right);
    expr->op = op;
    return expr;
}

static CGENEXPR *symbolnode(SYMBOLREC *sym, DTYPE type, SYMBOLREC *subtype = nullptr) {
    CGENEXPR *expr = newexpr(CGEN_SYMBOL, type, subtype);
    expr->sym = sym;
    return expr;
}

// Pointers are left out even if their sizes agree, because C tells their types apart and wants the
// cast.
static bool samerepresentation(DTYPE a, DTYPE b) {
    return !DTYPEISPTR(a) && !DTYPEISPTR(b) && DTYPETB[DTYPEBASE(a)].sizeclass == DTYPETB[DTYPEBASE(b)].sizeclass;
}

// Takes over the operand and may hand back the same node. Where both types have one
// representation, the node keeps its old type, so a caller must not expect the result to carry the
// type it asked for.
CGENEXPR *CGENCASTEXPR(DTYPE type, SYMBOLREC *subtype, CGENEXPR *expr) {
    if( expr->type == type && expr->subtype == subtype ) return expr;
    if( !DTYPEISNONE(expr->type) && samerepresentation(expr->type, type) ) return expr;
    // A pointer cast over another adds nothing, so the existing node is given the new type:
    // (A*)(B*)p becomes (A*)p.
    if( expr->kind == CGEN_CAST && DTYPEISPTR(expr->type) && DTYPEISPTR(type) ) {
        expr->type = type;
        expr->subtype = subtype;
        return expr;
    }
    return newexpr(CGEN_CAST, type, subtype, expr);
}

// What C makes of two operands: integers below the size of int are promoted first.
static DTYPE resulttype(OPCODE op, DTYPE left, DTYPE right) {
    // A comparison is an int of 0 or 1 in C. The language's -1 for true is made later, in
    // comparison().
    if( ASTISRELOP(op) ) return DT_LONG;
    // A pointer with an integer stays that pointer, so offsets can be added one after the other
    // without a new cast.
    if( DTYPEISPTR(left) != DTYPEISPTR(right) ) return DTYPEISPTR(left) ? left : right;
    const DTYPE a = DTYPEPLAIN(left), b = DTYPEPLAIN(right);
    if( a == DT_DOUBLE || b == DT_DOUBLE ) return DT_DOUBLE;
    if( a == DT_SINGLE || b == DT_SINGLE ) return DT_SINGLE;

    const DTYPEROW &rowa = DTYPEROWOF(a), &rowb = DTYPEROWOF(b);
    const bool      issigned = rowa.issigned && rowb.issigned;
    if( rowa.size == 8 || rowb.size == 8 ) return issigned ? DT_LONGINT : DT_ULONGINT;
    return issigned ? DT_LONG : DT_ULONG;
}

// Takes over the operand. An operator that undoes the one below it removes that node instead of
// adding its own: the address of *p is p, and *&X$ is X$ again. With a cast between the two
// nothing cancels.
CGENEXPR *CGENUOPEXPR(OPCODE op, CGENEXPR *expr) {
    DTYPE type = expr->type;
    switch( op ) {
    case OP_ADDROF:
        if( expr->kind == CGEN_UNARY && expr->op == OP_DEREF ) return unwrap(expr);
        type = DTYPEADDPTR(type);
        break;
    case OP_DEREF:
        if( expr->kind == CGEN_UNARY && expr->op == OP_ADDROF ) return unwrap(expr);
        type = DTYPEDROPPTR(type);
        break;
    case OP_NOT: case OP_BOOLNOT: case OP_NEG:
        if( expr->kind == CGEN_UNARY && expr->op == op ) return unwrap(expr);
        type = resulttype(op, type, type);
        break;
    case OP_ABS:  // gcc has it for signed integers only
        if( !isfloat(type) ) type = DTYPEROWOF(type).size == 8 ? DT_LONGINT : DT_LONG;
        break;
    default:
        break;
    }
    CGENEXPR *result = newexpr(CGEN_UNARY, type, expr->subtype, expr);
    result->op = op;
    return result;
}

CGENEXPR *CGENBOPEXPR(OPCODE op, CGENEXPR *left, CGENEXPR *right) {
    // C compares pointers of one type only.
    if( ASTISRELOP(op) && DTYPEISPTR(left->type) && DTYPEISPTR(right->type)
        && (left->type != right->type || left->subtype != right->subtype || DTYPEALIAS(left->type) == DT_VALIST) ) {
        left = CGENCASTEXPR(DT_BYTEPTR, nullptr, left);
        right = CGENCASTEXPR(DT_BYTEPTR, nullptr, right);
    }
    CGENEXPR *result = newexpr(CGEN_BINARY, resulttype(op, left->type, right->type), nullptr, left, right);
    result->op = op;
    return result;
}

// ---- symbols

// Its C declaration is an array, so its name already is an address.
static bool isarraylike(const SYMBOLREC *sym) {
    // These are pointers in C, even if what they refer to is an array, so this has to be decided
    // before dimensions and type are looked at.
    if( sym->attrib & (ATTR_PARAMBYDESC | ATTR_PARAMBYREF | ATTR_REF | ATTR_IMPORT) ) return false;
    if( sym->kind == SYMB_VAR || sym->kind == SYMB_FIELD ) {
        if( sym->attrib & ATTR_DYNAMIC ) return false;
        if( sym->var.dimensions != 0 ) return true;
    }
    const DTYPE type = DTYPEPLAIN(sym->type);
    return type == DT_ZSTRING || type == DT_WSTRING || type == DT_FIXSTR
           || ((sym->attrib & ATTR_PARAMBYVAL) && SYMBISLISTRECORD(sym->type, sym->subtype));
}

// Gives the symbol as C sees it: an address for labels, procedures and arrays, or else the
// variable itself. isaddresslike tells callers which of the two they got, and must be changed
// together with this.
static CGENEXPR *CGENSYMBEXPR(SYMBOLREC *sym) {
    if( sym->kind == SYMB_LABEL ) return symbolnode(sym, DT_ANYPTR);
    if( sym->kind == SYMB_PROC ) return symbolnode(sym, DT_PROCPTR, sym);
    sym = SYMBSTORAGEOF(sym);
    // The bare name gets DT_NONE, which CGENCASTEXPR never takes for equal to another type. So the
    // cast to an element pointer is sure to be made.
    if( isarraylike(sym) )
        return CGENCASTEXPR(DTYPEPTRTO(DTYPEPLAIN(sym->type)), sym->subtype, symbolnode(sym, DT_NONE));
    if( sym->stats & STAT_ARGV ) return symbolnode(sym, DTYPEPTRTO(DT_BYTE, 2));

    const auto [type, subtype] = SYMBGETREALTYPE(sym);
    return symbolnode(sym, type, subtype);
}

// What CGENSYMBEXPR gives for it already is an address.
static bool isaddresslike(const SYMBOLREC *sym) {
    return sym->kind == SYMB_LABEL || sym->kind == SYMB_PROC || isarraylike(sym);
}

// The address of a symbol, moved by a number of bytes. An imported symbol gets no & because its C
// variable already holds the address. With an offset of 8, X$ becomes (uint8*)&X$ + 8ll.
CGENEXPR *CGENOFSEXPR(SYMBOLREC *sym, int64_t ofs) {
    CGENEXPR *expr = CGENSYMBEXPR(sym);
    if( !isaddresslike(sym) && !(sym->attrib & ATTR_IMPORT) ) expr = CGENUOPEXPR(OP_ADDROF, expr);
    if( ofs ) expr = CGENBOPEXPR(OP_ADD, CGENCASTEXPR(DT_BYTEPTR, nullptr, expr), CGENINTEXPR(ofs, DT_INTEGER));
    return expr;
}

// ---- virtual registers

static CGENREG &regslot(int reg) {
    // Growing the vector moves its slots, so a reference from an earlier call must not be used
    // after one with a higher register number.
    if( size_t(reg) >= cgen.regs.size() ) cgen.regs.resize(size_t(reg) + 1);
    return cgen.regs[size_t(reg)];
}

// The first use gets the tree itself and empties the slot, so that nothing is computed twice. A
// later use works only if the value was stored in a variable by then, and gets that variable's
// name.
static CGENEXPR *takereg(const VREGREC *vreg) {
    CGENREG &slot = regslot(vreg->reg);
    if( CGENEXPR *expr = slot.expr ) {
        slot.expr = nullptr;
        return expr;
    }
    if( !slot.isvariable ) ERRPOSTINTERNAL("CGENVREGEXPR");
    CGENEXPR *expr = newexpr(CGEN_REG, slot.type, slot.subtype);
    expr->reg = slot.variable;
    return expr;
}

// Values that were never used still own their trees, which are freed before the slots go. Waiting
// numbers and rooms refer to these registers and have to go with them.
void CGENDROPREGS() {
    for( CGENREG &slot : cgen.regs ) freetree(slot.expr);
    cgen.regs.clear();
    cgen.waiting.clear();
    cgen.rooms.clear();
    cgen.roomtypes.clear();
}

// If the address is &X$ and already has the right pointer type, both operators cancel and X$
// remains. Such a variable needs no special access. Only a true memory access that may be
// misaligned is marked, on processors that mind, and printanywhere then prints it.
static CGENEXPR *dereference(const VREGREC *vreg, CGENEXPR *address) {
    CGENEXPR *place = CGENUOPEXPR(OP_DEREF, CGENCASTEXPR(DTYPEADDPTR(vreg->type), vreg->subtype, address));
    const bool ismemory = place->kind == CGEN_UNARY && place->op == OP_DEREF;  // or else a variable
    place->isanywhere = ismemory && !vreg->isaligned && CORECPUNEEDSALIGNMENT();
    return place;
}

// What is added to the address in a register, or null for nothing.
//
// An array parameter's elements are counted from the one whose indexes are 0. With higher ones it is in front of the
// variable that holds the array, and gcc is sure that no constant leads from there into a variable: it would miss what is
// stored that way, in unrolled loops, too. So a zero that it does not know comes with the constant, never behind it.
//     *(int32*)(*(uint8**)A$1 + (zero$ + 4ll))
static CGENEXPR *distance(const VREGREC *vreg) {
    // With neither an offset nor an array parameter the result is null, which lets
    // memorywithoutsymbol leave the address without a cast to bytes.
    CGENEXPR *ofs = vreg->ofs ? CGENINTEXPR(vreg->ofs, DT_INTEGER) : nullptr;
    if( !vreg->isofparam ) return ofs;
    cgen.usesarrayparam = true;
    CGENEXPR *zero = CGENTEXTEXPR(DT_INTEGER, nullptr, "zero$");
    return ofs ? CGENBOPEXPR(OP_ADD, zero, ofs) : zero;
}

static CGENEXPR *memorywithoutsymbol(const VREGREC *vreg) {
    CGENEXPR *address;
    if( vreg->index ) {
        address = CGENVREGEXPR(vreg->index);
        if( CGENEXPR *more = distance(vreg) )
            address = CGENBOPEXPR(OP_ADD, CGENCASTEXPR(DT_BYTEPTR, nullptr, address), more);
    } else {
        // Without symbol and index, the offset is the whole address.
        address = CGENINTEXPR(vreg->ofs, DT_INTEGER);
    }
    return dereference(vreg, address);
}

// The symbol's own C type cannot stand for the register's.
static bool needsretyping(const VREGREC *vreg, const CGENEXPR *expr) {
    // A difference in sign alone is let through: the variable is then printed by its own name, and
    // CGENVREGEXPR casts the value that is read.
    if( expr->type == vreg->type && expr->subtype == vreg->subtype ) return false;
    const DTYPEROW &own = DTYPEROWOF(expr->type), &wanted = DTYPEROWOF(vreg->type);
    // Same class and size are not enough for strings and structures, which are checked below: C
    // does not convert one structure into another.
    if( own.cls != wanted.cls || own.size != wanted.size ) return true;
    const DTBASE a = DTYPEBASE(expr->type), b = DTYPEBASE(vreg->type);
    if( a == DT_STRING || b == DT_STRING ) return true;
    return (a == DT_STRUCT || b == DT_STRUCT)
           && SYMBGETVALISTTYPE(vreg->sym->type, vreg->sym->subtype) != VALIST_X86_64_RECORD;
}

// *(int8*)((uint8*)&X$ + 4ll)
static CGENEXPR *memoryatsymbol(const VREGREC *vreg) {
    CGENEXPR  *expr = CGENSYMBEXPR(vreg->sym);
    const bool isaddress = isaddresslike(vreg->sym);
    const bool moves = vreg->ofs || vreg->index;
    // The usual case, a plain variable name. An array can't take this way, since its name is an
    // address that still has to be dereferenced.
    if( !isaddress && !moves && !needsretyping(vreg, expr) ) return expr;

    if( !isaddress ) expr = CGENUOPEXPR(OP_ADDROF, expr);
    if( moves ) {
        expr = CGENCASTEXPR(DT_BYTEPTR, nullptr, expr);  // as an integer, gcc would lose sight of the object
        if( vreg->index ) expr = CGENBOPEXPR(OP_ADD, expr, CGENVREGEXPR(vreg->index));
        if( vreg->ofs ) expr = CGENBOPEXPR(OP_ADD, expr, CGENINTEXPR(vreg->ofs, DT_INTEGER));
    }
    return dereference(vreg, expr);
}

static CGENEXPR *immediate(const VREGREC *vreg) {
    if( isfloat(vreg->type) ) return CGENFLOATEXPR(vreg->value.f, vreg->type);
    // Any number but 0 counts as true, and C gets 1 for it: an immediate of -1 is printed as 1.
    if( vreg->type == DT_BOOLEAN ) return CGENINTEXPR(vreg->value.i != 0, DT_INTEGER);
    return CGENINTEXPR(vreg->value.i, vreg->type);
}

// Building the expression uses up the registers in it, so it is done once per operand. With nocast
// the result can stand left of = or behind &, where C accepts no cast; its type may then differ
// from the register's.
CGENEXPR *CGENVREGEXPR(VREGREC *vreg, bool nocast) {
    CGENEXPR *expr = nullptr;
    switch( vreg->kind ) {
    case VREG_IMM: expr = immediate(vreg); break;
    case VREG_REG: expr = takereg(vreg); break;
    case VREG_OFS: expr = CGENOFSEXPR(vreg->sym, vreg->ofs); break;
    case VREG_VAR: case VREG_IDX: case VREG_PTR:
        expr = vreg->sym ? memoryatsymbol(vreg) : memorywithoutsymbol(vreg);
        break;
    }
    return nocast ? expr : CGENCASTEXPR(vreg->type, vreg->subtype, expr);
}

// ---- printing

void CGENHEXESCAPE(std::string &out, unsigned character, int digits) {
    out += "\\x";
    // The highest digit comes first and zeros are kept: 10 in two digits is shifted by 4, then by
    // 0, and gives \x0A.
    for( int shift = 4 * (digits - 1); shift >= 0; shift -= 4 ) out += "0123456789ABCDEF"[character >> shift & 15];
}

// "A\x01" "B": without the break the digit would belong to the escape. Breaks also keep trigraphs apart.
template<class CHARS>
static std::string literal(const CHARS &text, std::string_view open, int digits) {
    const auto followstrigraph = [&](size_t i) {
        return text[i] == '?' && i + 2 < text.size() && text[i + 1] == '?' && text[i + 2] < 128 && text[i + 2] > 0
               && std::string_view("=/'()!<>-").find(char(text[i + 2])) != std::string_view::npos;
    };
    std::string out(open);
    for( size_t i = 0; i < text.size(); i++ ) {
        // Made unsigned in its own width first. A signed char with the bits E9 would otherwise
        // become a large number through sign extension, instead of 233.
        const unsigned c = std::make_unsigned_t<typename CHARS::value_type>(text[i]);
        const bool     isescaped = TXTNEEDSESCAPE(int(c), '"');
        if( isescaped ) CGENHEXESCAPE(out, c, digits);
        else out += char(c);
        const bool ishexnext = i + 1 < text.size() && TXTISHEXDIGIT(int(text[i + 1]));
        if( (isescaped && ishexnext) || followstrigraph(i) ) out.append("\" ").append(open);
    }
    return out + '"';
}

std::string CGENSTRLITERAL(std::string_view text) { return literal(text, "\"", 2); }

// The symbol's text still holds the escapes of the source. They are decoded first and then written
// anew in C's form, with two hex digits for each byte of a character.
static std::string literaltext(const SYMBOLREC *sym) {
    if( DTYPEBASE(sym->type) == DT_WSTRING )
        return literal(TXTDECODEESCAPESW(SYMBLITWTEXT(sym)), (env.targetbits & TARGET_CLANG) ? "u\"" : "L\"",
                       2 * DTYPETB[env.wchartype].size);
    return CGENSTRLITERAL(TXTDECODEESCAPES(SYMBLITTEXT(sym)));
}

template<class INTEGER>
static void printdigits(std::string &out, INTEGER value, std::string_view suffix) {
    // The longest 64-bit number takes 20 characters, sign included. to_chars writes no terminating
    // zero, so the end comes from its result.
    char digits[24];
    out.append(digits, std::to_chars(digits, std::end(digits), value).ptr).append(suffix);
}

static void printinteger(std::string &out, int64_t value, DTYPE type) {
    const DTYPEROW &row = DTYPEROWOF(type);
    const bool      iswide = row.size == 8;
    // The bits are kept and read as unsigned: -1 is printed as 4294967295u, or as
    // 18446744073709551615ull when wide.
    if( !row.issigned )
        return iswide ? printdigits(out, uint64_t(value), "ull") : printdigits(out, uint32_t(value), "u");

    // C has no negative literals: the smallest value needs a subtraction to stay signed.
    if( !iswide ) value = int32_t(value);
    if( value == (iswide ? INT64_MIN : INT32_MIN) )
        out += iswide ? "(-9223372036854775807ll - 1ll)" : "(-2147483647 - 1)";
    else printdigits(out, value, iswide ? "ll" : "");
}

static void printfloat(std::string &out, double value, DTYPE type) {
    // The sign is read from its bit, because a comparison with 0 says nothing about a NaN.
    const bool issingle = DTYPEBASE(type) == DT_SINGLE, isnegative = std::signbit(value);
    // Operations on constants are folded in doubles: gcc warns of a result that no single holds.
    if( issingle && !std::isnormal(float(value)) ) value = float(value);
    // A single of 1e300 has become infinite by now and is printed as __builtin_inff().
    if( std::isinf(value) || std::isnan(value) ) {
        const char *name = std::isinf(value) ? (issingle ? "__builtin_inff()" : "__builtin_inf()")
                                             : (issingle ? "__builtin_nanf( \"\" )" : "__builtin_nan( \"\" )");
        if( isnegative ) out.append("(-").append(name).append(")");
        else out += name;
        return;
    }
    out += TXTHEXFLOATC99(value);
    if( issingle ) out += 'f';
}

// The blanks are needed: without them a subtraction of -5 would run together into --.
static const char *binarytext(OPCODE op) {
    switch( op ) {
    case OP_ADD: return " + ";
    case OP_SUB: return " - ";
    case OP_MUL: return " * ";
    // C has one sign for both divisions and chooses by the operands. For OP_DIV, binary() has
    // already cast them to double.
    case OP_DIV: case OP_INTDIV: return " / ";
    case OP_MOD: return " % ";
    case OP_SHL: return " << ";
    case OP_SHR: return " >> ";
    case OP_AND: return " & ";
    case OP_OR:  return " | ";
    case OP_XOR: return " ^ ";
    case OP_EQ:  return " == ";
    case OP_NE:  return " != ";
    case OP_GT:  return " > ";
    case OP_LT:  return " < ";
    case OP_GE:  return " >= ";
    case OP_LE:  return " <= ";
    default:
        ERRPOSTINTERNAL("CGENBOPEXPR");
        return " , ";
    }
}

// Prefix operators are one character; everything else is a function of gcc.
static std::string unarytext(OPCODE op, DTYPE type) {
    const bool  issingle = DTYPEBASE(type) == DT_SINGLE && !DTYPEISPTR(type);
    const char *name;
    switch( op ) {
    case OP_ADDROF:  return "&";
    case OP_DEREF:   return "*";
    case OP_NEG:     return "-";
    case OP_NOT:     return "~";
    case OP_BOOLNOT: return "!";
    case OP_ABS:
        // The function must fit the type that CGENUOPEXPR chose: __builtin_abs takes an int and
        // would cut off the upper half of a 64-bit number.
        switch( DTYPETB[DTYPEROWINDEX(type)].sizeclass ) {
        case SIZECLASS_LONGINT: case SIZECLASS_ULONGINT: return "__builtin_llabs";
        case SIZECLASS_SINGLE:  return "__builtin_fabsf";
        case SIZECLASS_DOUBLE:  return "__builtin_fabs";
        default:                return "__builtin_abs";
        }
    case OP_SIN:   name = "sin"; break;
    case OP_ASIN:  name = "asin"; break;
    case OP_COS:   name = "cos"; break;
    case OP_ACOS:  name = "acos"; break;
    case OP_TAN:   name = "tan"; break;
    case OP_ATAN:  name = "atan"; break;
    case OP_SQRT:  name = "sqrt"; break;
    case OP_LOG:   name = "log"; break;
    case OP_EXP:   name = "exp"; break;
    case OP_FLOOR: name = "floor"; break;
    default:
        ERRPOSTINTERNAL("CGENUOPEXPR");
        return "-";
    }
    return std::string("__builtin_") + name + (issingle ? "f" : "");
}

// *(any$double*)P$
static void printanywhere(std::string &out, const CGENEXPR *expr) {
    out.append("*(").append(CGENANYWHERETYPE(expr->type, expr->subtype)).append("*)");
    // A cast below is dropped, since the one just printed replaces it. Its node is freed here; the
    // dereferencing node itself is freed by CGENPRINT.
    CGENPRINT(out, expr->left->kind == CGEN_CAST ? unwrap(expr->left) : expr->left, true);
}

static void printunary(std::string &out, const CGENEXPR *expr) {
    if( expr->isanywhere ) return printanywhere(out, expr);
    const std::string op = unarytext(expr->op, expr->type);
    const bool        isprefix = op.size() == 1;
    out += op;
    if( !isprefix ) out += "( ";

    const size_t start = out.size();
    const bool   isnested = expr->left->kind == CGEN_UNARY;
    CGENPRINT(out, expr->left, true);
    // The brackets are put in afterwards, because only the printed text shows whether it begins
    // with a minus. The negation of the constant -5 is first --5 and then -(-5).
    if( isprefix && (isnested || out[start] == '-') ) {  // "--5" is another operator
        out.insert(start, "(");
        out += ')';
    }
    if( !isprefix ) out += " )";
}

static void printmacro(std::string &out, const CGENEXPR *expr) {
    // __builtin_va_arg wants a type as its second argument where the others have an expression or
    // nothing. So the node's own type is printed when there is no right operand.
    switch( expr->op ) {
    case OP_VASTART: out += "__builtin_va_start( "; break;
    case OP_VAEND:   out += "__builtin_va_end( "; break;
    case OP_VACOPY:  out += "__builtin_va_copy( "; break;
    default:         out += "__builtin_va_arg( "; break;
    }
    CGENPRINT(out, expr->left, true);
    if( expr->right ) {
        out += ", ";
        CGENPRINT(out, expr->right, true);
    } else if( expr->op == OP_VAARG ) {
        out.append(", ").append(CGENTYPETEXT(expr->type, expr->subtype));
    }
    out += ')';
}

// Literals come first, as their text is printed in place of a name. && is gcc's operator for the
// address of a label. Variables get no & here; if one is needed, it is a node of its own.
static void printsymbol(std::string &out, SYMBOLREC *sym) {
    if( sym->attrib & ATTR_LITERAL ) out += literaltext(sym);
    else if( sym->kind == SYMB_LABEL ) out.append("&&").append(SYMBEMITNAME(sym));
    else if( sym->kind == SYMB_PROC ) out.append("&").append(CGENPROCNAME(sym));
    else out += CGENVARNAME(sym);
}

// By zero, or the lowest number by -1
static bool isfailingdivision(const CGENEXPR *expr) {
    if( (expr->op != OP_INTDIV && expr->op != OP_MOD) || isfloat(expr->type) ) return false;
    // A constant such as 10 leaves the plain C operator. A constant below a cast is another kind
    // of node and gets the careful form.
    return expr->right->kind != CGEN_CONST || expr->right->value.i == -1;
}

// WebAssembly has a remainder where the lowest number is divided by -1, and clang takes it for impossible.
static bool needsquotientcheck(const CGENEXPR *expr) {
    return COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_JS && isfailingdivision(expr)
           && DTYPEROWOF(expr->type).issigned;
}

// ({ int32 a$ = X$, b$ = Y$; if( b$ == -1 && a$ < 0 && -a$ < 0 ) __builtin_trap(); a$ % b$; })
static void printcheckeddivision(std::string &out, CGENEXPR *expr) {
    // Both operands are stored first, so each is computed once although the check names it again.
    // Of all negative numbers, only the lowest is still negative when negated. Nested divisions
    // can use the same names, since each has its own block.
    out.append("({ ").append(CGENTYPETEXT(expr->type, nullptr)).append(" a$ = ");
    CGENPRINT(out, expr->left);
    out += ", b$ = ";
    CGENPRINT(out, expr->right);
    out += "; if( b$ == -1 && a$ < 0 && -a$ < 0 ) __builtin_trap(); a$";
    out.append(binarytext(expr->op)).append("b$; })");
}

static bool hidesdivisor(const CGENEXPR *expr) {
    return COREOPTIONGET(OPT_ERROR_LOCATION) && COREOPTIONGET(OPT_OPTIMISE) > 0 && isfailingdivision(expr);
}

// Of a divisor that is 0 or 1, gcc would take for granted that it is 1. Those that can't be 0 stay in sight: by 10 it
// multiplies, by 1 shl n it shifts.
// ({ __auto_type b$ = Y$; if( !__builtin_constant_p( b$ != 0 ) || !b$ ) __asm__( "" : "+rm" (b$) ); b$; })
static void printdivisor(std::string &out, CGENEXPR *divisor) {
    out += "({ __auto_type b$ = ";
    CGENPRINT(out, divisor, true);
    // For 10, b$ != 0 is known and b$ is not 0, so the asm is left out and gcc still sees the
    // number. For an unknown value or a known 0 the asm claims to change b$, and gcc can conclude
    // nothing from the division.
    out += "; if( !__builtin_constant_p( b$ != 0 ) || !b$ ) __asm__( \"\" : \"+rm\" (b$) ); b$; })";
}

// gcc would divide where it likes to, at the latest where the quotient is first needed. The error names the procedure that
// runs, so both numbers are there only while that is noted.
// ({ __auto_type a$ = X$; __asm__ __volatile__( "" : "+rm" (a$) : "m" (zq_ProcRunning) );
//    int64 q$ = a$ / Y$; __asm__ __volatile__( "" : "+rm" (q$) : "m" (zq_ProcRunning) ); q$; })
static void printdivisionatonce(std::string &out, CGENEXPR *expr) {
    out += "({ __auto_type a$ = ";
    CGENPRINT(out, expr->left, true);
    // The dividend comes out of the first asm and the quotient goes into the second, which holds
    // the division between them. Both claim to read zq_ProcRunning, so writes to it can't be moved
    // across them.
    out += "; __asm__ __volatile__( \"\" : \"+rm\" (a$) : \"m\" (zq_ProcRunning) ); ";
    out.append(CGENTYPETEXT(expr->type, nullptr)).append(" q$ = a$").append(binarytext(expr->op));
    printdivisor(out, expr->right);
    out += "; __asm__ __volatile__( \"\" : \"+rm\" (q$) : \"m\" (zq_ProcRunning) ); q$; })";
}

// Appends the C text and frees the tree on the way, so the caller must not touch it again. Only
// binary operators heed parens; the other kinds bind tightly enough or bring brackets of their
// own.
void CGENPRINT(std::string &out, CGENEXPR *expr, bool parens) {
    switch( expr->kind ) {
    case CGEN_TEXT:
        out += expr->text;
        break;
    case CGEN_CONST:
        if( isfloat(expr->type) ) printfloat(out, expr->value.f, expr->type);
        else printinteger(out, expr->value.i, expr->type);
        break;
    case CGEN_SYMBOL:
        printsymbol(out, expr->sym);
        break;
    case CGEN_REG:
        out.append("vr$").append(std::to_string(expr->reg));
        break;
    case CGEN_CAST:
        out.append("(").append(CGENTYPETEXT(expr->type, expr->subtype)).append(")");
        CGENPRINT(out, expr->left, true);
        break;
    case CGEN_UNARY:
        printunary(out, expr);
        break;
    case CGEN_BINARY:
        // The special divisions are tried before the plain form, and each prints and frees both
        // operands itself. Exactly one of the branches may therefore run.
        if( needsquotientcheck(expr) ) {
            printcheckeddivision(out, expr);
            break;
        }
        if( IRNOTESPROCS() && isfailingdivision(expr) ) {
            printdivisionatonce(out, expr);
            break;
        }
        if( parens ) out += '(';
        CGENPRINT(out, expr->left, true);
        out += binarytext(expr->op);
        if( hidesdivisor(expr) ) printdivisor(out, expr->right);
        else CGENPRINT(out, expr->right, true);
        if( parens ) out += ')';
        break;
    case CGEN_FUNCTION:
        out.append(expr->text).append("( ");
        CGENPRINT(out, expr->left);
        out += " )";
        break;
    case CGEN_MACRO:
        printmacro(out, expr);
        break;
    }
    // Only this node is left: its operands were freed as they were printed. It has to come last,
    // since the branches read the node until their end.
    freenode(expr);
}

std::string CGENEXPRTEXT(CGENEXPR *expr, bool parens) {
    std::string text;
    CGENPRINT(text, expr, parens);
    return text;
}

// ---- giving a value to a register or to memory

// The number of the register's C variable: its own, or for a large structure that of an earlier statement's.
static int takevariable(int reg, DTYPE type, const SYMBOLREC *subtype) {
    // Within one statement two such structures need two variables. A later statement takes over
    // one that the current statement has not used yet, and only if there is none is a new one
    // added.
    if( DTYPEPLAIN(type) != DT_STRUCT || !ASTSHARESROOM(subtype->length) ) return reg;
    std::vector<CGENROOM> &rooms = cgen.rooms[subtype];
    const auto spare = std::find_if(rooms.begin(), rooms.end(),
                                    [](const CGENROOM &room) { return room.statement != cgen.statement; });
    if( spare == rooms.end() ) {
        rooms.push_back({ reg, cgen.cursection, cgen.statement });
        cgen.roomtypes.push_back(subtype);
        return reg;
    }
    spare->statement = cgen.statement;
    return spare->variable;
}

static void printregdecl(std::string &line, int reg, DTYPE type, SYMBOLREC *subtype) {
    const int variable = takevariable(reg, type, subtype);
    // A reused variable has been declared before, so it gets a plain assignment: first T vr$5 =
    // ..., in a later statement only vr$5 = ...
    if( variable == reg ) line.append(CGENTYPETEXT(type, subtype)).append(" ");
    line.append("vr$").append(std::to_string(variable)).append(" = ");
    // From here on the register is read by the variable's name. The slot's tree is forgotten, not
    // freed, so the caller must hold it already if it is still to be printed.
    regslot(reg) = { nullptr, true, type, subtype, variable };
}

// Leaves the line open behind the equals sign; the caller has to add the value.
void CGENPRINTREGDECL(std::string &line, VREGREC *reg) { printregdecl(line, reg->reg, reg->type, reg->subtype); }

// int64 vr$1000 = ((A$ + B$) + ...
static void storereg(int reg, DTYPE type, SYMBOLREC *subtype, CGENEXPR *expr) {
    std::string &line = CGENOPENLINE();
    printregdecl(line, reg, type, subtype);
    CGENPRINT(line, expr);
    line += ';';
    CGENCLOSELINE();
}

// Tells whether a call in between could change the value. In doubt it says yes, as for text and
// macros, whose content is not examined. &X$ only names a place and does not read it.
static bool readsmemory(const CGENEXPR *expr) {
    if( !expr ) return false;
    switch( expr->kind ) {
    case CGEN_CONST: case CGEN_REG: return false;
    case CGEN_SYMBOL:               return !isaddresslike(expr->sym);
    case CGEN_TEXT: case CGEN_MACRO: return true;
    case CGEN_UNARY:
        if( expr->op == OP_DEREF ) return true;
        if( expr->op == OP_ADDROF && expr->left->kind == CGEN_SYMBOL ) return false;
        break;
    default: break;
    }
    return readsmemory(expr->left) || readsmemory(expr->right);
}

// Has to run before a call is printed, or else the pending values would be read after it.
// Registers used since have an empty slot and are skipped. Values that read no memory stay nested,
// and need not be looked at again.
void CGENSTOREWAITING() {
    for( int reg : cgen.waiting ) {
        // A copy, because storereg overwrites the slot.
        const CGENREG slot = regslot(reg);
        if( readsmemory(slot.expr) ) storereg(reg, slot.type, slot.subtype, slot.expr);
    }
    cgen.waiting.clear();
}

void CGENASSIGN(VREGREC *dest, CGENEXPR *expr) {
    expr = CGENCASTEXPR(dest->type, dest->subtype, expr);
    if( dest->kind == VREG_REG ) {
        // Stored right away, before the tree gets deeper: printing and freeing call themselves
        // once per level.
        if( expr->depth > MAX_NESTING ) return storereg(dest->reg, dest->type, dest->subtype, expr);
        CGENREG &slot = regslot(dest->reg);
        // A value that nobody has used is replaced, and its tree would be lost otherwise.
        freetree(slot.expr);
        slot = { expr, slot.isvariable, dest->type, dest->subtype, slot.variable };
        cgen.waiting.push_back(dest->reg);
        return;
    }

    // X$ = Y$ + 1ll;
    CGENEXPR *target = CGENVREGEXPR(dest, true);
    // The target was built without a cast, so its pointer type can differ from the register's. C
    // converts numbers by itself on assignment, but not pointers of different types.
    if( DTYPEISPTR(target->type) || DTYPEISPTR(expr->type) ) expr = CGENCASTEXPR(target->type, target->subtype, expr);
    std::string &line = CGENOPENLINE();
    CGENPRINT(line, target);
    line += " = ";
    CGENPRINT(line, expr);
    line += ';';
    CGENCLOSELINE();
}

// ---- the slots

static CGENEXPR *comparison(OPCODE op, CGENEXPR *left, CGENEXPR *right, DTYPE type, bool isinverse) {
    CGENEXPR *expr = CGENBOPEXPR(op, left, right);
    // The result is inverted, not the operator: with a NaN, !(a < b) is true while a >= b is
    // false.
    if( isinverse ) expr = CGENUOPEXPR(OP_BOOLNOT, expr);
    return isboolean(type) ? expr : CGENUOPEXPR(OP_NEG, expr);  // true is -1
}

// A boolean is 0 or 1, and ~1 would be -2, which is true as well; XOR with 1 swaps the two. Other
// types hold 0 or -1 for a truth value, and ~ swaps those.
static CGENEXPR *inverted(CGENEXPR *expr, DTYPE type) {
    return isboolean(type) ? CGENBOPEXPR(OP_XOR, expr, CGENINTEXPR(1, DT_LONG)) : CGENUOPEXPR(OP_NOT, expr);
}

// Offsets and differences of pointers are counted in bytes here, whatever they point to.
static CGENEXPR *aspointertobytes(const VREGREC *vreg, CGENEXPR *expr) {
    return DTYPEISPTR(vreg->type) ? CGENCASTEXPR(DT_BYTEPTR, nullptr, expr) : expr;
}

static CGENEXPR *binary(OPCODE op, const VREGREC *leftreg, const VREGREC *rightreg, CGENEXPR *left, CGENEXPR *right,
                        DTYPE type, bool isinverse) {
    switch( op ) {
    case OP_EQ: case OP_NE: case OP_GT: case OP_LT: case OP_GE: case OP_LE:
        return comparison(op, left, right, type, isinverse);
    case OP_ADD: case OP_SUB:
        return CGENBOPEXPR(op, aspointertobytes(leftreg, left), aspointertobytes(rightreg, right));
    case OP_DIV:
        return CGENBOPEXPR(op, CGENCASTEXPR(DT_DOUBLE, nullptr, left), CGENCASTEXPR(DT_DOUBLE, nullptr, right));
    case OP_MUL: case OP_INTDIV: case OP_MOD: case OP_AND: case OP_OR: case OP_XOR:
        return CGENBOPEXPR(op, left, right);
    case OP_SHL: case OP_SHR: {
        // C leaves shifts by the full width or more undefined. A 32-bit operand gets the mask 31,
        // so a shift by 33 becomes one by 1.
        CGENEXPR *mask = CGENINTEXPR(8 * DTYPEROWOF(left->type).size - 1, DT_INTEGER);
        return CGENBOPEXPR(op, left, CGENBOPEXPR(OP_AND, right, mask));
    }
    case OP_EQV:
        return inverted(CGENBOPEXPR(OP_XOR, left, right), type);
    case OP_IMP:
        // False only if the left side is true and the right is false: for -1 and 0, ~-1 | 0 gives
        // 0.
        return CGENBOPEXPR(OP_OR, inverted(left, type), right);
    default:
        ERRPOSTINTERNAL("EMITBOP");
        freetree(right);
        return left;
    }
}

void CGENEMITBOP(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated) {
    CGENEXPR  *l = CGENVREGEXPR(left), *r = CGENVREGEXPR(right);
    if( label ) {
        // if( !(X$ < Y$) ) goto label$7;;
        // The empty statement halves gcc's time for a long module: before any other, it reads the file's
        // lines again to compare their indentation.
        std::string &line = CGENOPENLINE();
        // A jump needs only C's own truth value, so the comparison is not turned into -1 and
        // result is not used.
        line += negated ? "if( !(" : "if( (";
        CGENPRINT(line, CGENBOPEXPR(op, l, r));
        line.append(") ) goto ").append(SYMBEMITNAME(label)).append(";;");
        return CGENCLOSELINE();
    }
    CGENASSIGN(result, binary(op, left, right, l, r, result->type, negated));
}

void CGENEMITUOP(OPCODE op, VREGREC *operand, VREGREC *result) {
    CGENEXPR *expr = CGENVREGEXPR(operand);
    // ~ would turn 1 into -2, still true. The comparison with 0 gives 0 or 1.
    if( isboolean(result->type) && op == OP_NOT ) expr = CGENBOPEXPR(OP_EQ, expr, CGENINTEXPR(0, DT_INTEGER));
    else expr = CGENUOPEXPR(op, expr);
    CGENASSIGN(result, expr);
}

// True is 1 in a boolean and -1 in the other types, so the value is negated; a constant is
// converted here and stays a constant.
static CGENEXPR *fromboolean(CGENEXPR *expr) {
    if( expr->kind != CGEN_CONST ) return CGENUOPEXPR(OP_NEG, expr);
    const bool value = expr->value.i != 0;
    freetree(expr);
    return CGENINTEXPR(value ? -1 : 0, DT_LONG);
}

static CGENEXPR *toboolean(CGENEXPR *expr) {
    // Every value but 0 must become 1, so it is compared instead of cast: 256 would lose its only
    // set bit in a single byte.
    if( expr->kind != CGEN_CONST ) return CGENBOPEXPR(OP_NE, expr, CGENINTEXPR(0, DT_INTEGER));
    const bool value = isfloat(expr->type) ? expr->value.f != 0 : expr->value.i != 0;
    freetree(expr);
    return CGENINTEXPR(value, DT_LONG);
}

// C cuts the fraction off, the language rounds to the nearest even number.
static CGENEXPR *rounded(CGENEXPR *expr, bool issingle, DTYPE type) {
    struct ROUNDING {
        DTYPE            type;
        CGENUSED         fromsingle, fromdouble;
        std::string_view singlename, doublename;
    };
    static constexpr ROUNDING roundings[] = {
        { DT_LONG,     CUSED_F2I,  CUSED_D2I,  "zq_F2I",  "zq_D2I" },
        { DT_LONGINT,  CUSED_F2L,  CUSED_D2L,  "zq_F2L",  "zq_D2L" },
        { DT_ULONGINT, CUSED_F2UL, CUSED_D2UL, "zq_F2UL", "zq_D2UL" },
    };
    // Smaller types are rounded as DT_LONG and cast down by CGENASSIGN. What lies between DT_LONG
    // and DT_LONGINT takes the 64-bit helper. The call gets the helper's type, so that this cast
    // is made where needed.
    const DTSIZECLASS size = DTYPEROWOF(type).sizeclass;
    const ROUNDING   &row = roundings[size <= SIZECLASS_LONG ? 0 : size <= SIZECLASS_LONGINT ? 1 : 2];
    cgen.used |= issingle ? row.fromsingle : row.fromdouble;
    CGENEXPR *call = newexpr(CGEN_FUNCTION, row.type, nullptr, expr);
    call->text = issingle ? row.singlename : row.doublename;
    return call;
}

void CGENEMITCONVERT(VREGREC *dest, VREGREC *source) {
    CGENEXPR *expr = CGENVREGEXPR(source);
    // The boolean cases come before rounding: 0.25 is true as it is not 0, but would round to 0.
    // Whatever matches none of the cases needs only the cast in CGENASSIGN.
    if( isboolean(source->type) && !isboolean(dest->type) ) expr = fromboolean(expr);
    else if( isboolean(dest->type) && !isboolean(source->type) ) expr = toboolean(expr);
    else if( isfloat(source->type) && DTYPEROWOF(dest->type).cls == DTCLASS_INTEGER )
        expr = rounded(expr, DTYPEPLAIN(source->type) == DT_SINGLE, dest->type);
    CGENASSIGN(dest, expr);
}

void CGENEMITADDR(OPCODE op, VREGREC *source, VREGREC *result) {
    // The operand of & is taken without a cast, because C has no address for a cast value. With
    // any other operator, the source's value already is the address.
    CGENASSIGN(result, op == OP_ADDROF ? CGENUOPEXPR(OP_ADDROF, CGENVREGEXPR(source, true)) : CGENVREGEXPR(source));
}

void CGENEMITSTORE(VREGREC *dest, VREGREC *source) { CGENASSIGN(dest, CGENVREGEXPR(source)); }
