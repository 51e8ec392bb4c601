// Operands of the LLVM emitter, and the operations that compute values.
//
// An operation computes at once. Only memory waits: it is read where its virtual register is used.

#include "backend/llvm/llvm.h"

#include <algorithm>

#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "symbols/struct.h"
#include "symbols/var.h"

static bool isfloat(DTYPE type) { return DTYPEROWOF(type).cls == DTCLASS_FLOAT; }
static bool isboolean(DTYPE type) { return DTYPEPLAIN(type) == DT_BOOLEAN; }
static bool issigned(DTYPE type) { return DTYPEROWOF(type).issigned; }

// ---- types

std::string LLVMBYTES(int64_t count) { return "[" + std::to_string(count) + " x i8]"; }

// Sizes other than 1, 2 and 4 all give i64, so LLVMTYPETEXT has to sort out structures, pointers,
// reals and DT_ANY before it asks here.
static std::string_view integertype(int bytes) {
    switch( bytes ) {
    case 1:  return "i8";
    case 2:  return "i16";
    case 4:  return "i32";
    default: return "i64";
    }
}

std::string_view LLVMWORDTYPE() { return integertype(env.pointersize); }

bool LLVMISMEMORY(DTYPE type) {
    const DTYPE plain = DTYPEPLAIN(type);
    return plain == DT_STRUCT || plain == DT_STRING || plain == DT_VALIST;
}

std::string LLVMTYPETEXT(DTYPE type) {
    const DTYPEROW &row = DTYPEROWOF(type);
    if( DTYPEISPTR(type) || LLVMISMEMORY(type) || row.cls == DTCLASS_PROC ) return "ptr";
    if( row.cls == DTCLASS_FLOAT ) return row.size == 4 ? "float" : "double";
    if( DTYPEBASE(type) == DT_ANY ) return "void";
    return std::string(integertype(row.size));
}

// Its storage holds more than one value, or none that a register could hold.
static bool isbytes(const SYMBOLREC *var, DTYPE realtype) {
    // A parameter, reference or import with one of these attributes is judged by its real type
    // alone, even if the symbol has dimensions. Any other array or buffer is storage in bytes,
    // whatever its elements are.
    if( !(var->attrib & (ATTR_PARAMVAR | ATTR_REF | ATTR_IMPORT))
        && (var->var.dimensions != 0 || DTYPEISBUFFER(var->type)) )
        return true;
    return LLVMISMEMORY(realtype);
}

std::string LLVMVARTYPE(SYMBOLREC *var) {
    const DTYPE type = SYMBGETREALTYPE(var).type;
    return isbytes(var, type) ? LLVMBYTES(SYMBGETREALSIZE(var)) : LLVMTYPETEXT(type);
}

// ---- constants

std::string LLVMINTEGER(int64_t value, int bytes) {
    // The text is always that of the signed number with the same bits: 200 in one byte becomes
    // "-56", which LLVM reads as the same i8. Whoever widens such a text has to know the sign of
    // its type, see resized.
    switch( bytes ) {
    case 1:  return std::to_string(int8_t(value));
    case 2:  return std::to_string(int16_t(value));
    case 4:  return std::to_string(int32_t(value));
    default: return std::to_string(value);
    }
}

// Always the pattern of a double; one of a single has no further digits.
std::string LLVMREAL(double value, bool issingle) {
    return TXTFLOATBITSHEX(issingle ? double(float(value)) : value, true);
}

static std::string constant(const VREGREC *vreg) {
    if( isfloat(vreg->type) ) return LLVMREAL(vreg->value.f, DTYPEPLAIN(vreg->type) == DT_SINGLE);
    // Any number but 0 becomes 1. A BOOLEAN has to be 0 or 1 in a register, because LLVMCONVERT
    // makes -1 of it by negation and inverted flips its lowest bit only.
    if( isboolean(vreg->type) ) return vreg->value.i ? "1" : "0";
    if( !DTYPEISPTR(vreg->type) ) return LLVMINTEGER(vreg->value.i, DTYPEROWOF(vreg->type).size);
    if( vreg->value.i == 0 ) return "null";
    return "inttoptr (" + std::string(LLVMWORDTYPE()) + " " + LLVMINTEGER(vreg->value.i, env.pointersize) + " to ptr)";
}

// ---- conversions between LLVM's types

static bool isconstant(std::string_view operand) { return operand[0] != '%'; }
static bool ispointer(std::string_view type) { return type == "ptr"; }
static bool isreal(std::string_view type) { return type == "float" || type == "double"; }

// %7 = zext i8 %6 to i64, or for a constant address the same as an expression
static std::string conversion(std::string_view op, std::string_view value, std::string_view from, std::string_view to) {
    std::string text(op);
    // An address known to the linker, such as a global's name, can be converted inside an operand:
    // "ptrtoint (ptr @X to i64)" needs no instruction and may stand in other constant expressions.
    // Conversions without a pointer are written as instructions even for constants.
    const bool  isexpression = isconstant(value) && (ispointer(from) || ispointer(to));
    text.append(isexpression ? " (" : " ").append(from).append(" ").append(value).append(" to ").append(to);
    return isexpression ? text + ")" : LLVMINSTRUCTION(text);
}

// Takes names such as "i64" and gives 64. "ptr" or "double" would make std::stoi throw, so
// LLVMCAST deals with pointers and reals before it compares widths.
static int widthof(std::string_view type) { return std::stoi(std::string(type.substr(1))); }

// The text of a real, "0x...", starts with a digit too. So this says "integer" only where the type
// is already known to be one.
static bool isnumber(std::string_view operand) { return (operand[0] >= '0' && operand[0] <= '9') || operand[0] == '-'; }

// The number as another integer
static std::string resized(const std::string &number, int from, int to, bool issigned) {
    // The text is signed even if the type is not, so the bits above the old width are cleared
    // first: "-1" of an unsigned i8 becomes 255 as an i32, and of a signed one stays -1. A width
    // of 64 has nothing to clear, and shifting by 64 would be undefined in C++.
    uint64_t value = uint64_t(std::stoll(number));
    if( !issigned && from < 64 ) value &= (uint64_t(1) << from) - 1;
    return LLVMINTEGER(int64_t(value), to / 8);
}

// Changes only the representation; the sign is that of the source. The order of the tests matters:
// each one relies on those above having taken the other kinds of types, until only two integers of
// different widths are left.
std::string LLVMCAST(const std::string &value, std::string_view from, std::string_view to, bool issigned) {
    if( from == to ) return value;
    if( value == "0" && ispointer(to) ) return "null";
    if( isnumber(value) && from[0] == 'i' && to[0] == 'i' )
        return resized(value, widthof(from), widthof(to), issigned);
    if( ispointer(from) && !isreal(to) ) return conversion("ptrtoint", value, from, to);
    // The integer gets the width of a pointer first, because inttoptr would fill up a narrower one
    // with zeros: an i32 of -1 has to become the address with all bits set if its type is signed.
    if( ispointer(to) )
        return conversion("inttoptr", LLVMCAST(value, from, LLVMWORDTYPE(), issigned), LLVMWORDTYPE(), to);
    if( isreal(from) && isreal(to) ) return conversion(to == "double" ? "fpext" : "fptrunc", value, from, to);
    // This cuts the fraction off: 2.7 gives 2. Where the language wants rounding, LLVMCONVERT
    // calls rounded instead and does not come here with the real.
    if( isreal(from) ) return conversion(issigned ? "fptosi" : "fptoui", value, from, to);
    if( isreal(to) ) return conversion(issigned ? "sitofp" : "uitofp", value, from, to);
    if( widthof(from) > widthof(to) ) return conversion("trunc", value, from, to);
    return conversion(issigned ? "sext" : "zext", value, from, to);
}

// ---- addresses

static LLVMREG &regslot(int reg) {
    // New slots have an empty text, by which LLVMLOADVREG knows that nothing was stored. Growing
    // moves the slots, so a reference from here must not be kept across another call.
    if( size_t(reg) >= llvm.regs.size() ) llvm.regs.resize(size_t(reg) + 1);
    return llvm.regs[size_t(reg)];
}

static std::string labeladdress(SYMBOLREC *label) {
    // The name is noted as a target, and the address taken is that of the landing block which
    // LLVMLANDING names, not of the label itself.
    llvm.targets.push_back(LLVMNAME(label));
    return "blockaddress(" + llvm.name + ", " + LLVMLANDING(llvm.targets.back()) + ")";
}

std::string LLVMADDRESS(SYMBOLREC *sym) {
    if( sym->kind == SYMB_LABEL ) return labeladdress(sym);
    if( sym->kind == SYMB_PROC ) return LLVMPROCADDRESS(sym);
    if( sym->attrib & ATTR_LITERAL ) return LLVMLITERAL(sym);

    // The flag belongs to the symbol that owns the storage, so symbols that share it share one
    // alloca. Without the flag each use would allocate the same name again.
    SYMBOLREC        *var = SYMBSTORAGEOF(sym);
    const std::string name = LLVMNAME(var);
    if( !LLVMISGLOBAL(var) && !(var->stats & STAT_EMITTED) ) {
        var->stats |= STAT_EMITTED;
        LLVMALLOCATE(name, LLVMVARTYPE(var));
    }
    return name;
}

// getelementptr i8, ptr %5, i64 8
std::string LLVMMOVED(const std::string &base, const std::string &distance) {
    // Both parts have to be constant for an expression. The distance is written with the type of a
    // word, so a caller has to bring it to that width before.
    if( distance == "0" ) return base;
    const bool  isexpression = isconstant(base) && isconstant(distance);
    std::string text = isexpression ? "getelementptr (i8, ptr " : "getelementptr i8, ptr ";
    text.append(base).append(", ").append(LLVMWORDTYPE()).append(" ").append(distance);
    return isexpression ? text + ")" : LLVMINSTRUCTION(text);
}

// The index is widened by its own sign: an i32 of -4 moves an address back by 4 on a 64-bit
// target, too.
static std::string asword(VREGREC *vreg) {
    return LLVMCAST(LLVMLOADVREG(vreg), LLVMTYPETEXT(vreg->type), LLVMWORDTYPE(), issigned(vreg->type));
}

static std::string aspointer(VREGREC *vreg) {
    return LLVMCAST(LLVMLOADVREG(vreg), LLVMTYPETEXT(vreg->type), "ptr", issigned(vreg->type));
}

// The register's value, where somebody wants its address
static std::string spilled(VREGREC *vreg) {
    // The address is that of a copy. What is stored through it later does not reach the register.
    const std::string type = LLVMTYPETEXT(vreg->type), value = LLVMLOADVREG(vreg);
    const std::string room = LLVMTEMPORARY(DTYPEROWOF(vreg->type).size);
    LLVMWRITELINE("store " + type + " " + value + ", ptr " + room);
    return room;
}

std::string LLVMVREGADDRESS(VREGREC *vreg) {
    // A structure in a register is already an address, so it is handed on as it is. Other values
    // and constants have none and go to a temporary.
    if( vreg->kind == VREG_REG || vreg->kind == VREG_IMM )
        return LLVMISMEMORY(vreg->type) ? LLVMLOADVREG(vreg) : spilled(vreg);

    std::string address;
    if( vreg->sym ) {
        address = LLVMADDRESS(vreg->sym);
        // The symbol of an import holds a pointer to the variable. It has to be loaded before
        // index and offset are added, as they count from the variable and not from the pointer.
        if( vreg->kind == VREG_OFS && (vreg->sym->attrib & ATTR_IMPORT) )
            address = LLVMINSTRUCTION("load ptr, ptr " + address);
        // The index is a distance in bytes from the symbol. Without a symbol it is the whole
        // address, which is why the branch below converts it to a pointer instead.
        if( vreg->index ) address = LLVMMOVED(address, asword(vreg->index));
    } else if( vreg->index ) {
        address = aspointer(vreg->index);
    } else {
        // With neither symbol nor index the offset is an absolute address: 1024 becomes "inttoptr
        // (i64 1024 to ptr)" on a 64-bit target, and 0 becomes null.
        return LLVMCAST(std::to_string(vreg->ofs), LLVMWORDTYPE(), "ptr", true);
    }
    return LLVMMOVED(address, std::to_string(vreg->ofs));
}

// Where a value is loaded or stored. Fields may lie anywhere.
static std::string placeof(VREGREC *vreg) {
    // An alignment is a promise to LLVM, which may choose instructions that fault if it is broken.
    // With 1 nothing is promised, at the price of slower code on some processors.
    const int align = vreg->isaligned ? SYMBPLACEALIGNMENT(vreg->type, vreg->subtype) : 1;
    return "ptr " + LLVMVREGADDRESS(vreg) + ", align " + std::to_string(align);
}

// ---- reading and writing

std::string LLVMLOADVREG(VREGREC *vreg) {
    const std::string type = LLVMTYPETEXT(vreg->type);
    switch( vreg->kind ) {
    case VREG_IMM:
        return constant(vreg);
    case VREG_REG: {
        const LLVMREG &slot = regslot(vreg->reg);
        // A register that is read before anything was stored in it is an error of the compiler. It
        // is posted, and "undef" lets the emitter go on with an operand that fits every type.
        if( slot.text.empty() ) {
            ERRPOSTINTERNAL("LLVMLOADVREG");
            return "undef";
        }
        // The conversion happens when the register is read, and by the sign of the type it was
        // stored with: the later type only says what is wanted.
        return LLVMCAST(slot.text, LLVMTYPETEXT(slot.type), type, issigned(slot.type));
    }
    case VREG_OFS:
        // This kind stands for the address itself, so nothing is loaded from there.
        return LLVMCAST(LLVMVREGADDRESS(vreg), "ptr", type, false);
    default:
        // A structure is handed on as its address, without a copy. For other types each call
        // writes a load, so whoever needs the value twice has to keep the operand, or it is read
        // twice.
        if( LLVMISMEMORY(vreg->type) ) return LLVMVREGADDRESS(vreg);
        return LLVMINSTRUCTION("load " + type + ", " + placeof(vreg));
    }
}

void LLVMCOPY(const std::string &dest, const std::string &source, int64_t bytes) {
    // The text stops after the first "ptr" so that it can begin both the declaration and the call.
    // memcpy requires that the two areas are the same or do not overlap; LLVMEMITMEM has memmove
    // for the others.
    const std::string word(LLVMWORDTYPE()), routine = "void @llvm.memcpy.p0.p0." + word + "(ptr";
    LLVMINTRINSIC(routine + ", ptr, " + word + ", i1)");
    LLVMWRITELINE("call " + routine + " " + dest + ", ptr " + source + ", " + word + " " + std::to_string(bytes)
                  + ", i1 false)");
}

void LLVMSTOREVREG(VREGREC *dest, const std::string &value) {
    // Storing in a register writes no instruction: the slot just remembers the operand. So the
    // value must already have the LLVM type of dest, and for a structure it is the source's
    // address, which the register then shares.
    if( dest->kind == VREG_REG ) {
        regslot(dest->reg) = { value, dest->type };
    } else if( LLVMISMEMORY(dest->type) ) {
        LLVMCOPY(LLVMVREGADDRESS(dest), value, SYMBCALCLEN(dest->type, dest->subtype));
    } else {
        const std::string type = LLVMTYPETEXT(dest->type);
        LLVMWRITELINE("store " + type + " " + value + ", " + placeof(dest));
    }
}

// ---- conversions of the language

// A real that the x87 unit still holds has more digits than its type.
static std::string roundedtotype(const std::string &value, const std::string &type) {
    // A constant has been rounded by LLVMREAL. For other values the way through memory drops the
    // extra digits, and "volatile" keeps the optimiser from removing the store and the load as
    // superfluous.
    if( CORECPUFAMILY() != FAMILY_X86 || COREOPTIONGET(OPT_FPU) == FPU_SSE || isconstant(value) ) return value;
    const std::string room = LLVMTEMPORARY(type == "float" ? 4 : 8);
    LLVMWRITELINE("store volatile " + type + " " + value + ", ptr " + room);
    return LLVMINSTRUCTION("load volatile " + type + ", ptr " + room);
}

// select i1 %6, i32 %7, i32 -2147483648
static std::string selected(const std::string &condition, std::string_view type, const std::string &value,
                            const std::string &other) {
    std::string text = "select i1 " + condition;
    text.append(", ").append(type).append(" ").append(value).append(", ").append(type).append(" ").append(other);
    return LLVMINSTRUCTION(text);
}

// fcmp olt double %5, 0x43E0000000000000
static std::string isbelow(const std::string &real, const std::string &type, double limit) {
    // The comparison is an ordered one, so it is false for a value that is not a number. The
    // callers rely on this: such a value is treated like one beyond the limit.
    return LLVMINSTRUCTION("fcmp olt " + type + " " + real + ", " + LLVMREAL(limit, type == "float"));
}

// %7 = call i32 @llvm.lrint.i32.f64(double %6)
static std::string callonreal(std::string_view result, std::string_view routine, const std::string &value,
                              const std::string &type) {
    std::string text(result);
    text.append(" @llvm.").append(routine).append(type == "float" ? ".f32(" : ".f64(").append(type);
    LLVMINTRINSIC(text + ")");
    return LLVMINSTRUCTION("call " + text + " " + value + ")");
}

// The magnitudes from which on reals have no LONG and no LONGINT, once they are rounded
constexpr double LONGLIMIT = 0x1p31 - 0.5, LONGINTLIMIT = 0x1p63;

// What the type has no number for becomes its lowest one. x86 does it by itself; other processors and their libraries
// have other answers.
static std::string roundedto(std::string_view integer, const std::string &value, const std::string &type) {
    const bool  islong = integer == "i32";
    std::string rounded;
    // vcvtr leaves the integer in a floating-point register, and LLVM calls that a float. So the
    // bits are taken over with a bitcast; a numeric conversion would spoil them.
    if( islong && CORECPUFAMILY() == FAMILY_ARM )  // lrint would be a call there
        rounded = LLVMINSTRUCTION("bitcast float " + callonreal("float", "arm.vcvtr", value, type) + " to i32");
    else rounded = callonreal(integer, islong ? "lrint.i32" : "llrint.i64", value, type);
    if( CORETARGETX86() ) return rounded;
    const std::string magnitude = callonreal(type, "fabs", value, type);
    // The rounded value is computed in any case and then dropped if the magnitude is too large.
    // 2147483647.4 still rounds to 2147483647, while 2147483647.5 would round to 2147483648, which
    // no LONG holds. Negative values from there on get the lowest number, to which those that fit
    // round anyway.
    return selected(isbelow(magnitude, type, islong ? LONGLIMIT : LONGINTLIMIT), integer, rounded,
                    std::to_string(islong ? INT32_MIN : INT64_MIN));
}

// A negative value wraps, as it does in constants. From 2^63 on it is converted without that bit.
static std::string roundedtounsigned(const std::string &value, const std::string &type) {
    // 2^63 + 2048 is not small: 2048 is left and rounded as a signed number, and the xor puts the
    // highest bit back. -1.0 is small and stays -1, which is 2^64 - 1 without a sign. From 2^64
    // on, and for what is not a number, roundedto gives the lowest number and the xor makes it 0.
    const std::string issmall = isbelow(value, type, LONGINTLIMIT);
    const std::string rest = LLVMINSTRUCTION("fsub " + type + " " + value + ", " + LLVMREAL(LONGINTLIMIT, false));
    const std::string rounded = roundedto("i64", selected(issmall, type, value, rest), type);
    return LLVMINSTRUCTION("xor i64 " + rounded + ", " + selected(issmall, "i64", "0", std::to_string(INT64_MIN)));
}

static std::string rounded(const std::string &value, DTYPE from, DTYPE to) {
    // The extra digits have to go before rounding, or a value just beside a half could be rounded
    // to another side than its stored form.
    const std::string type = LLVMTYPETEXT(from), exact = roundedtotype(value, type);
    const DTSIZECLASS size = DTYPEROWOF(to).sizeclass;
    if( size == SIZECLASS_ULONGINT ) return LLVMCAST(roundedtounsigned(exact, type), "i64", LLVMTYPETEXT(to), false);
    const std::string_view integer = size <= SIZECLASS_LONG ? "i32" : "i64";
    // A narrower type gets the low bits of the rounded integer: 300.0 becomes 300 and then 44 in
    // an unsigned byte.
    return LLVMCAST(roundedto(integer, exact, type), integer, LLVMTYPETEXT(to), true);
}

static std::string differsfromzero(const std::string &value, DTYPE type) {
    const std::string text = LLVMTYPETEXT(type) + " " + value;
    // "une" is also true for what is not a number, so that converts to true.
    if( isfloat(type) ) return LLVMINSTRUCTION("fcmp une " + text + ", 0.0");
    return LLVMINSTRUCTION("icmp ne " + text + (DTYPEISPTR(type) ? ", null" : ", 0"));
}

std::string LLVMCONVERT(const std::string &value, DTYPE from, DTYPE to) {
    // True is 1 in a BOOLEAN and -1 elsewhere. The negated byte is widened with its sign, so that
    // -1 arrives in every width, and as -1.0 in a real.
    if( isboolean(from) && !isboolean(to) )
        return LLVMCAST(LLVMINSTRUCTION("sub i8 0, " + value), "i8", LLVMTYPETEXT(to), true);
    // The value is compared and not cut: the low byte of 256 is 0, but 256 is true.
    if( isboolean(to) && !isboolean(from) ) return LLVMCAST(differsfromzero(value, from), "i1", "i8", false);
    if( isfloat(from) && DTYPEROWOF(to).cls == DTCLASS_INTEGER ) return rounded(value, from, to);
    return LLVMCAST(value, LLVMTYPETEXT(from), LLVMTYPETEXT(to), issigned(from));
}

void LLVMEMITCONVERT(VREGREC *dest, VREGREC *source) {
    LLVMNOTE("conv", source, "=>", dest);
    LLVMSTOREVREG(dest, LLVMCONVERT(LLVMLOADVREG(source), source->type, dest->type));
}

// Only the representation is adapted here. A BOOLEAN's 1 does not become -1 and a real is not
// rounded; for that the value has to go through LLVMEMITCONVERT.
void LLVMEMITSTORE(VREGREC *dest, VREGREC *source) {
    LLVMNOTE("store", dest, ":=", source);
    LLVMSTOREVREG(dest, LLVMCAST(LLVMLOADVREG(source), LLVMTYPETEXT(source->type), LLVMTYPETEXT(dest->type),
                                 issigned(source->type)));
}

void LLVMEMITADDR(OPCODE op, VREGREC *source, VREGREC *result) {
    LLVMNOTE(op == OP_ADDROF ? "addrof" : "deref", source);
    // One operation wants the place where the operand lies, the other the operand's value, taken
    // as an address. The address of a value in a register is that of a temporary copy, see
    // spilled.
    const std::string value = op == OP_ADDROF ? LLVMVREGADDRESS(source) : LLVMLOADVREG(source);
    const std::string type = op == OP_ADDROF ? "ptr" : LLVMTYPETEXT(source->type);
    LLVMSTOREVREG(result, LLVMCAST(value, type, LLVMTYPETEXT(result->type), false));
}

// ---- binary operations

namespace {
// LLVM's integers have no sign. So the type of the language travels with the operand, for castto
// to widen it properly and for commontype to choose the operation.
struct VALUE {
    std::string text;
    DTYPE       type;
};
}

static std::string castto(const VALUE &value, DTYPE type) {
    return LLVMCAST(value.text, LLVMTYPETEXT(value.type), LLVMTYPETEXT(type), issigned(value.type));
}

// The type in which both operands meet: integers below a LONG are widened first.
static DTYPE commontype(DTYPE left, DTYPE right) {
    if( DTYPEISPTR(left) && DTYPEISPTR(right) ) return DT_ANYPTR;
    const DTYPE a = DTYPEPLAIN(left), b = DTYPEPLAIN(right);
    if( a == DT_DOUBLE || b == DT_DOUBLE ) return DT_DOUBLE;
    if( a == DT_SINGLE || b == DT_SINGLE ) return DT_SINGLE;
    const DTYPEROW &rowa = DTYPEROWOF(a), &rowb = DTYPEROWOF(b);
    // ULONG is taken only if an operand is an unsigned one of 4 bytes: smaller unsigned ones fit a
    // LONG. The next line does the same one step higher, so an ULONG and a LONGINT meet as
    // LONGINT, which holds the numbers of both.
    if( rowa.size < 8 && rowb.size < 8 )
        return (rowa.issigned || rowa.size < 4) && (rowb.issigned || rowb.size < 4) ? DT_LONG : DT_ULONG;
    return (rowa.issigned || rowa.size < 8) && (rowb.issigned || rowb.size < 8) ? DT_LONGINT : DT_ULONGINT;
}

namespace {
struct RELATION {
    OPCODE           op;
    std::string_view ofsigned, ofunsigned;
    std::string_view ofreals, notofreals;  // false and true for what is not a number; of <> the other way round
};
}
static constexpr RELATION relations[] = {
    { OP_EQ, "eq",  "eq",  "oeq", "une" },
    { OP_NE, "ne",  "ne",  "une", "oeq" },
    { OP_GT, "sgt", "ugt", "ogt", "ule" },
    { OP_LT, "slt", "ult", "olt", "uge" },
    { OP_GE, "sge", "uge", "oge", "ult" },
    { OP_LE, "sle", "ule", "ole", "ugt" },
};

// The operation has to be in the table, as the end of the search is not tested. LLVMEMITBOP asks
// ASTISRELOP before it comes here through compared.
static const RELATION &relationof(OPCODE op) {
    return *std::find_if(std::begin(relations), std::end(relations),
                         [op](const RELATION &row) { return row.op == op; });
}

// %7 = icmp slt i64 %5, %6
static std::string compared(OPCODE op, const VALUE &left, const VALUE &right, bool isnegated) {
    const DTYPE type = commontype(left.type, right.type);
    std::string text;
    // For integers the opposite of < is >=. For reals it is not: if an operand is not a number,
    // both are false. So NOT (a < b) takes "uge", which is true then, and not the "oge" of >=.
    if( isfloat(type) ) {
        const RELATION &row = relationof(op);
        text.append("fcmp ").append(isnegated ? row.notofreals : row.ofreals);
    } else {
        const RELATION &row = relationof(isnegated ? ASTINVERTRELOP(op) : op);
        text.append("icmp ").append(issigned(type) ? row.ofsigned : row.ofunsigned);
    }
    return LLVMINSTRUCTION(text + " " + LLVMTYPETEXT(type) + " " + castto(left, type) + ", " + castto(right, type));
}

// Both operands must already have the type that is named, as LLVM accepts no mixture.
static VALUE operation(std::string_view op, DTYPE type, const std::string &left, const std::string &right) {
    std::string text(op);
    text.append(" ").append(LLVMTYPETEXT(type)).append(" ").append(left).append(", ").append(right);
    return { LLVMINSTRUCTION(text), type };
}

static VALUE incommon(std::string_view op, const VALUE &left, const VALUE &right) {
    const DTYPE type = commontype(left.type, right.type);
    return operation(op, type, castto(left, type), castto(right, type));
}

static VALUE inverted(const VALUE &value, bool isboolean) {
    const DTYPE type = commontype(value.type, value.type);
    // A BOOLEAN is flipped in its lowest bit only: 1 becomes 0. With -1 it would become -2, which
    // still counts as true.
    return operation("xor", type, castto(value, type), isboolean ? "1" : "-1");
}

// Pointers move by bytes: the tree has scaled the other operand.
static VALUE added(OPCODE op, const VALUE &left, const VALUE &right) {
    const bool isleft = DTYPEISPTR(left.type), isright = DTYPEISPTR(right.type);
    // Two pointers are computed as integers, so their difference is a number of bytes. Two
    // operands without pointers meet in their common type.
    if( isleft == isright ) {
        const DTYPE type = isleft ? DTYPE(DT_INTEGER) : commontype(left.type, right.type);
        const std::string_view name = isfloat(type) ? (op == OP_ADD ? "fadd" : "fsub") : (op == OP_ADD ? "add" : "sub");
        return operation(name, type, castto(left, type), castto(right, type));
    }
    if( isright && op == OP_ADD ) return { LLVMMOVED(right.text, castto(left, DT_INTEGER)), right.type };
    if( isright ) return operation("sub", DT_INTEGER, castto(left, DT_INTEGER), castto(right, DT_INTEGER));
    std::string distance = castto(right, DT_INTEGER);
    // getelementptr can only add, so for p - 8 the distance is negated first and p is moved by -8.
    if( op == OP_SUB ) distance = operation("sub", DT_INTEGER, "0", distance).text;
    return { LLVMMOVED(left.text, distance), left.type };
}

// The same value, of which the optimiser knows nothing. With -exx, what it is computed from and what is computed from it
// stay on their sides of the notes which procedure runs: errors name that.
static std::string unforeseen(DTYPE type, const std::string &value) {
    // The assembly is empty and its output shares the register of its input, hence the same value.
    // "sideeffect" additionally fixes its place among other such lines and keeps it if the result
    // is not used.
    const std::string text = LLVMTYPETEXT(type), kind = IRNOTESPROCS() ? " asm sideeffect" : " asm";
    return LLVMINSTRUCTION("call " + text + kind + " \"\", \"=r,0\"(" + text + " " + value + ")");
}

// %7 = icmp eq i32 %5, 0
static std::string equals(DTYPE type, const std::string &value, int64_t number) {
    return LLVMINSTRUCTION("icmp eq " + LLVMTYPETEXT(type) + " " + value + ", " + std::to_string(number));
}

// For processors that divide by zero, and the lowest number by -1: the trap that gcc writes for them, too
static void trapwithoutquotient(DTYPE type, const std::string &dividend, const std::string &divisor) {
    std::string fails = equals(type, divisor, 0);
    if( issigned(type) ) {
        const std::string islowest = equals(type, dividend, DTYPEROWOF(type).size == 8 ? INT64_MIN : INT32_MIN);
        const std::string isbeyond = LLVMINSTRUCTION("and i1 " + islowest + ", " + equals(type, divisor, -1));
        fails = LLVMINSTRUCTION("or i1 " + fails + ", " + isbeyond);
    }
    // Both names are made first because the branch mentions blocks that follow it. The trap's
    // block has to end with a terminator as well, and what the caller writes next lands in the
    // second block.
    const std::string trap = LLVMNEWBLOCK(), goeson = LLVMNEWBLOCK();
    LLVMTERMINATE("br i1 " + fails + ", label " + trap + ", label " + goeson);
    LLVMOPENBLOCK(trap);
    LLVMINTRINSIC("void @llvm.trap()");
    LLVMWRITELINE("call void @llvm.trap()");
    LLVMTERMINATE("unreachable");
    LLVMOPENBLOCK(goeson);
}

// A division that fails has to fail when the program runs. LLVM takes it for impossible: it would have 1 \ n be 0 for
// all n but 1 and -1, and n \ n be 1.
static VALUE divided(OPCODE op, const VALUE &left, const VALUE &right) {
    const DTYPE type = commontype(left.type, right.type);
    std::string dividend = castto(left, type), divisor = castto(right, type);
    // With a constant divisor such as 10 the optimiser may see the operands and replace the
    // division by something faster.
    const bool  mayfail = !isconstant(divisor) || divisor == "0";
    if( mayfail ) {
        dividend = unforeseen(type, dividend);
        divisor  = unforeseen(type, divisor);
        // The test uses the hidden operands, the same that are divided, so LLVM cannot decide it
        // beforehand from what it knows of the originals.
        if( CORECPUDIVIDESZERO() ) trapwithoutquotient(type, dividend, divisor);
    }
    const std::string_view name = op == OP_MOD ? (issigned(type) ? "srem" : "urem")
                                               : (issigned(type) ? "sdiv" : "udiv");
    VALUE result = operation(name, type, dividend, divisor);
    if( mayfail && IRNOTESPROCS() ) result.text = unforeseen(type, result.text);
    return result;
}

static VALUE shifted(OPCODE op, const VALUE &left, const VALUE &right) {
    const DTYPE type = commontype(left.type, left.type);
    // The mask follows the type before widening: a LONG is shifted by count AND 31, and a byte by
    // 9 is shifted by 1. LLVM gives no defined result for a count that reaches the width, so it
    // has to be cut before the shift.
    const int   mask = 8 * DTYPEROWOF(left.type).size - 1;
    std::string count = castto(right, type);
    if( isnumber(count) ) count = std::to_string(std::stoll(count) & mask);
    else count = operation("and", type, count, std::to_string(mask)).text;
    return operation(op == OP_SHL ? "shl" : issigned(type) ? "ashr" : "lshr", type, castto(left, type), count);
}

static VALUE binary(OPCODE op, const VALUE &left, const VALUE &right, bool isboolean) {
    switch( op ) {
    case OP_ADD: case OP_SUB:    return added(op, left, right);
    case OP_MUL:
        return incommon(isfloat(commontype(left.type, right.type)) ? "fmul" : "mul", left, right);
    // This division always takes place in DOUBLE, for integers and singles, too: 7 / 2 is 3.5.
    case OP_DIV:                 return operation("fdiv", DT_DOUBLE, castto(left, DT_DOUBLE), castto(right, DT_DOUBLE));
    case OP_INTDIV: case OP_MOD: return divided(op, left, right);
    case OP_SHL: case OP_SHR:    return shifted(op, left, right);
    case OP_AND:                 return incommon("and", left, right);
    case OP_OR:                  return incommon("or", left, right);
    case OP_XOR:                 return incommon("xor", left, right);
    // EQV is the inverse of XOR, and IMP below is (NOT left) OR right. With BOOLEANs, true EQV
    // true is 1 xor 1 = 0, inverted 1.
    case OP_EQV:                 return inverted(incommon("xor", left, right), isboolean);
    case OP_IMP:                 return incommon("or", inverted(left, isboolean), right);
    default:
        ERRPOSTINTERNAL("EMITBOP");
        return left;
    }
}

// True is -1, and 1 as a BOOLEAN.
static std::string truth(const std::string &condition, DTYPE type) {
    if( isboolean(type) ) return LLVMCAST(condition, "i1", "i8", false);
    // An i1 that is set reads as -1 when it is widened with its sign, which is the language's
    // true. A real result becomes -1.0.
    return LLVMCAST(LLVMCAST(condition, "i1", "i32", true), "i32", LLVMTYPETEXT(type), true);
}

void LLVMEMITBOP(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated) {
    LLVMNOTE(label ? "branchbop" : "bop", left, ASTOPINFOTB[op].name, right);
    // Both operands are read, the left one first, before the result is stored. So the result may
    // be the register of an operand.
    const VALUE a = { LLVMLOADVREG(left), left->type }, b = { LLVMLOADVREG(right), right->type };
    if( label ) {
        if( !ASTISRELOP(op) ) return ERRPOSTINTERNAL("EMITBOP");
        // LLVM's branch names both ways, so the code that follows needs a block of its own. The
        // jump is taken if the relation holds, or with negated if it does not.
        const std::string condition = compared(op, a, b, negated), next = LLVMNEWBLOCK();
        LLVMTERMINATE("br i1 " + condition + ", label " + LLVMNAME(label) + ", label " + next);
        LLVMOPENBLOCK(next);
    } else if( ASTISRELOP(op) ) {
        LLVMSTOREVREG(result, truth(compared(op, a, b, negated), result->type));
    } else {
        LLVMSTOREVREG(result, castto(binary(op, a, b, isboolean(result->type)), result->type));
    }
}

// ---- unary operations

static std::string_view intrinsicname(OPCODE op) {
    switch( op ) {
    case OP_ABS:   return "fabs";
    case OP_SIN:   return "sin";
    case OP_COS:   return "cos";
    case OP_SQRT:  return "sqrt";
    case OP_LOG:   return "log";
    case OP_EXP:   return "exp";
    case OP_FLOOR: return "floor";
    default:
        ERRPOSTINTERNAL("EMITUOP");
        return "fabs";
    }
}

// %7 = call double @llvm.sin.f64(double %6)
static VALUE mathematical(OPCODE op, const VALUE &operand) {
    // Integers are computed as DOUBLE; only a SINGLE keeps its own width.
    const DTYPE type = DTYPEPLAIN(operand.type) == DT_SINGLE ? DT_SINGLE : DT_DOUBLE;
    std::string routine = LLVMTYPETEXT(type) + " @llvm.";
    routine.append(intrinsicname(op)).append(type == DT_SINGLE ? ".f32(float" : ".f64(double");
    LLVMINTRINSIC(routine + ")");
    return { LLVMINSTRUCTION("call " + routine + " " + castto(operand, type) + ")"), type };
}

// C's routine knows nothing of the lowest number, which stays as it is.
static VALUE absolute(const VALUE &operand, DTYPE type) {
    const std::string text = LLVMTYPETEXT(type), routine = text + " @llvm.abs." + text + "(" + text;
    LLVMINTRINSIC(routine + ", i1)");
    // The last argument tells LLVM that the lowest number may occur. With true its result would be
    // undefined there.
    return { LLVMINSTRUCTION("call " + routine + " " + castto(operand, type) + ", i1 false)"), type };
}

static VALUE unary(OPCODE op, const VALUE &operand, bool isboolean) {
    const DTYPE type = commontype(operand.type, operand.type);
    switch( op ) {
    case OP_NOT: return inverted(operand, isboolean);
    case OP_NEG:
        // Subtracting from 0 would turn 0.0 into 0.0 instead of -0.0. No cast is needed, as the
        // common type of a real with itself is that real.
        if( isfloat(type) ) return { LLVMINSTRUCTION("fneg " + LLVMTYPETEXT(type) + " " + operand.text), type };
        return operation("sub", type, "0", castto(operand, type));
    case OP_ABS: return isfloat(type) ? mathematical(op, operand) : absolute(operand, type);
    default: return mathematical(op, operand);
    }
}

void LLVMEMITUOP(OPCODE op, VREGREC *operand, VREGREC *result) {
    LLVMNOTE("uop", operand, ASTOPINFOTB[op].name);
    const VALUE value = unary(op, { LLVMLOADVREG(operand), operand->type }, isboolean(result->type));
    LLVMSTOREVREG(result, castto(value, result->type));
}

// ---- blocks of memory

// A call takes longer than a few stores.
static void clearbywords(const std::string &address, int64_t bytes) {
    int64_t ofs = 0;
    // The size is halved until the rest is done: 13 bytes on a 64-bit target are an i64 at 0, an
    // i32 at 8 and an i8 at 12. It ends at the latest with size 1, and 0 bytes write nothing.
    for( int size = env.pointersize; ofs < bytes; size /= 2 )
        for( ; bytes - ofs >= size; ofs += size )
            LLVMWRITELINE("store " + std::string(integertype(size)) + " 0, ptr "
                          + LLVMMOVED(address, std::to_string(ofs)) + ", align 1");
}

// For a clear, source is the number of bytes and the last parameter is not read. For a move,
// source is an address and bytes is the length. In both, dest is a value that holds the address,
// not the place to be written itself.
void LLVMEMITMEM(OPCODE op, VREGREC *dest, VREGREC *source, int64_t bytes) {
    constexpr int64_t MAX_STORED = 24;
    LLVMNOTE(op == OP_MEMCLEAR ? "memclear" : "memmove", dest, "<=", source);
    const std::string address = aspointer(dest), word(LLVMWORDTYPE());
    if( op == OP_MEMCLEAR && source->kind == VREG_IMM && source->value.i <= MAX_STORED )
        return clearbywords(address, source->value.i);

    // memmove also copies areas that overlap, which LLVMCOPY may not be given.
    if( op == OP_MEMMOVE ) {
        const std::string routine = "void @llvm.memmove.p0.p0." + word + "(ptr";
        LLVMINTRINSIC(routine + ", ptr, " + word + ", i1)");
        LLVMWRITELINE("call " + routine + " " + address + ", ptr " + aspointer(source) + ", " + word + " "
                      + std::to_string(bytes) + ", i1 false)");
    } else if( op != OP_MEMCLEAR ) {
        ERRPOSTINTERNAL("EMITMEM");
    } else {
        // Reached by counts above the limit and by those known only when the program runs, which
        // are widened to a word.
        const std::string routine = "void @llvm.memset.p0." + word + "(ptr";
        LLVMINTRINSIC(routine + ", i8, " + word + ", i1)");
        LLVMWRITELINE("call " + routine + " " + address + ", i8 0, " + word + " " + asword(source) + ", i1 false)");
    }
}
