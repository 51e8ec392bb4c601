// ARM's conventions where they are not x86's: how structures travel, and where the next argument of a variadic list
// stands. Clang writes the same types, which LLVM then brings to the right registers.

#include "backend/llvm/arm.h"

#include "backend/llvm/llvm.h"
#include "core/env.h"
#include "symbols/struct.h"

static bool is64bit() { return CORECPUFAMILY() == FAMILY_AARCH64; }

bool LLVMISARM() { return is64bit() || CORECPUFAMILY() == FAMILY_ARM; }

// ---- structures

static int64_t roundedup(int64_t bytes, int64_t size) { return (bytes + size - 1) / size * size; }

// The one kind of reals that the structure consists of, or DT_NONE
static DTYPE onlyreal(const SYMBOLREC *udt) {
    DTYPE kind = DT_NONE;
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        DTYPE type = DTYPEPLAIN(field->type);
        if( type == DT_STRUCT ) type = onlyreal(field->subtype);
        if( (type != DT_SINGLE && type != DT_DOUBLE) || (kind != DT_NONE && kind != type) ) return DT_NONE;
        kind = type;
    }
    return kind;
}

// Up to four reals of one kind have a register each.
static DTYPE eachinregister(const SYMBOLREC *udt) {
    constexpr int MOST = 4;
    const DTYPE   kind = onlyreal(udt);
    return kind != DT_NONE && udt->length <= MOST * DTYPEROWOF(kind).size ? kind : DTYPE(DT_NONE);
}

static LLVMARMWORDS numbers(DTYPE type, int64_t length) {
    const int64_t size = DTYPEROWOF(type).size, room = roundedup(length, size);
    if( room == size ) return { LLVMTYPETEXT(type), room };
    return { "[" + std::to_string(room / size) + " x " + LLVMTYPETEXT(type) + "]", room };
}

static DTYPE wordof(const SYMBOLREC *udt) {
    return is64bit() || SYMBPLACEALIGNMENT(DT_STRUCT, udt) >= 8 ? DT_LONGINT : DT_LONG;
}

LLVMARMWORDS LLVMARMARGUMENT(const SYMBOLREC *udt) {
    // On 32 bits all could travel so, but LLVM would write an instruction for each word.
    const int64_t most = is64bit() ? 16 : 64;
    if( const DTYPE real = eachinregister(udt); real != DT_NONE ) return numbers(real, udt->length);
    return udt->length <= most ? numbers(wordof(udt), udt->length) : LLVMARMWORDS();
}

LLVMARMWORDS LLVMARMRESULT(const SYMBOLREC *udt) {
    const int64_t most = is64bit() ? 16 : 4;
    if( const DTYPE real = eachinregister(udt); real != DT_NONE ) return numbers(real, udt->length);
    return udt->length <= most ? numbers(wordof(udt), udt->length) : LLVMARMWORDS();
}

// ---- variadic lists

// On 32 bits a list is a pointer, and what is aligned to 8 bytes stands so.
static std::string nexton32bits(const std::string &list, int bytes) {
    std::string address = LLVMINSTRUCTION("load ptr, ptr " + list);
    if( bytes >= 8 ) {
        const std::string number = LLVMCAST(address, "ptr", "i32", false);
        const std::string up = LLVMINSTRUCTION("and i32 " + LLVMINSTRUCTION("add i32 " + number + ", 7") + ", -8");
        address = LLVMCAST(up, "i32", "ptr", false);
    }
    LLVMWRITELINE("store ptr " + LLVMMOVED(address, std::to_string(bytes)) + ", ptr " + list);
    return address;
}

namespace {
// Where the fields of a list lie on 64 bits. Its offsets count up to the end of the saved registers, so they are
// negative while any are left.
enum class LIST : int { STACK = 0, INTEGERSEND = 8, REALSEND = 16, INTEGERS = 24, REALS = 28 };
}

static std::string nexton64bits(const std::string &list, bool isreal) {
    constexpr int SAVEDREAL_BYTES = 16;
    const auto field = [&](LIST ofs) { return "ptr " + LLVMMOVED(list, std::to_string(int(ofs))); };
    const std::string offset = field(isreal ? LIST::REALS : LIST::INTEGERS);
    const std::string end = field(isreal ? LIST::REALSEND : LIST::INTEGERSEND), onstack = field(LIST::STACK);
    const std::string used = LLVMINSTRUCTION("load i32, " + offset), stack = LLVMINSTRUCTION("load ptr, " + onstack);
    const std::string saved = std::to_string(isreal ? SAVEDREAL_BYTES : env.pointersize);
    const std::string next = LLVMINSTRUCTION("add i32 " + used + ", " + saved);
    const std::string issaved = "select i1 " + LLVMINSTRUCTION("icmp sle i32 " + next + ", 0");
    const std::string inregisters = LLVMMOVED(LLVMINSTRUCTION("load ptr, " + end), LLVMCAST(used, "i32", "i64", true));
    const std::string behind = LLVMMOVED(stack, std::to_string(env.pointersize));
    LLVMWRITELINE("store i32 " + next + ", " + offset);
    LLVMWRITELINE("store ptr " + LLVMINSTRUCTION(issaved + ", ptr " + stack + ", ptr " + behind) + ", " + onstack);
    return LLVMINSTRUCTION(issaved + ", ptr " + inregisters + ", ptr " + stack);
}

std::string LLVMARMNEXTARGUMENT(const std::string &list, DTYPE type) {
    const DTYPEROW &row = DTYPEROWOF(type);
    return is64bit() ? nexton64bits(list, row.cls == DTCLASS_FLOAT) : nexton32bits(list, row.size);
}
