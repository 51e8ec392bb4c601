// Inline assembly: lines of a program's ASM blocks, one call each.
//
// The text goes to the assembler as it is. So llc's own output around it is in AT&T syntax on x86, and each line asks
// for Intel's itself.

#include "backend/llvm/llvm.h"

#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"

static bool isnaked() { return llvm.proc->pattrib & PATTR_NAKED; }

namespace {
// What a line names: $0, $1 ... in its text
struct ASMOPERANDS {
    std::string constraints, values;
    int         count = 0;

    std::string add(std::string_view constraint, const std::string &value, std::string_view modifier) {
        if( count > 0 ) {
            constraints += ',';
            values += ", ";
        }
        constraints += constraint;
        values += value;
        const std::string number = std::to_string(count++);
        return modifier.empty() ? "$" + number : "${" + number + ":" + std::string(modifier) + "}";
    }

    std::string addname(const std::string &name) { return add("s", "ptr " + name, "c"); }
};
}

// As the C compiler writes it, so that "mov [x], 5" knows how much to store.
static std::string_view sizeword(std::string_view type) {
    if( !CORETARGETX86() ) return "";
    if( type == "i8" ) return "BYTE PTR ";
    if( type == "i16" ) return "WORD PTR ";
    if( type == "i32" || type == "float" || (type == "ptr" && !CORETARGET64BIT()) ) return "DWORD PTR ";
    return type == "i64" || type == "double" || type == "ptr" ? "QWORD PTR " : "";
}

// Where variables of the module have no register to be found by, their name alone is an address.
static std::string variable(SYMBOLREC *var, std::string_view before, ASMOPERANDS &operands) {
    const std::string name = LLVMADDRESS(var), type = LLVMVARTYPE(var), size(sizeword(type));
    const bool        isnameenough = CORETARGETX86() && (!CORETARGET64BIT() || IRASMWANTSADDRESS(before));
    if( LLVMISGLOBAL(var) && isnameenough ) return size + operands.addname(name);
    return size + operands.add("*m", "ptr elementtype(" + type + ") " + name, "");
}

// The jump happens behind LLVM's back, as one to an error handler does.
static std::string label(SYMBOLREC *sym, ASMOPERANDS &operands) {
    llvm.isenteredanew = true;
    return operands.add("i", "ptr " + LLVMADDRESS(sym), "l");
}

// LLVM reads "$" as its own and has no way to write one here, other than as a name that it prints.
static std::string dollar(ASMOPERANDS &operands) {
    if( llvm.written.insert("$").second ) IRWRITE("@\"\\01$\" = external dso_local global i8\r\n");
    return operands.addname("@\"\\01$\"");
}

static std::string codeof(const ASMITEM *items, ASMOPERANDS &operands) {
    std::string code;
    for( const ASMITEM *item = items; item; item = item->next ) {
        if( !item->sym ) {
            for( const char c : item->text ) {
                if( c == '$' ) code += dollar(operands);
                else LLVMESCAPE(code, { &c, 1 });
            }
        } else if( item->sym->kind == SYMB_VAR ) {
            code += variable(item->sym, code, operands);
        } else if( item->sym->kind == SYMB_LABEL ) {
            code += label(item->sym, operands);
        } else {
            code += operands.addname(LLVMPROCADDRESS(item->sym));
        }
    }
    return code;
}

static std::string clobbers() {
    std::string text = "~{dirflag},~{fpsr},~{flags},~{memory}";
    for( const std::string &name : IRASMCLOBBERS() ) text.append(",~{").append(name).append("}");
    return text;
}

// What the assembler refuses is reported where it stands in the source: # 12 "x.bas"
static std::string placeinsource() {
    std::string file;
    for( const char c : TXTESCAPEOUT(llvm.linefile) ) {
        if( c == '$' ) file += "\\044";  // for the assembler to read: LLVM would look for an operand
        else file += c;
    }
    std::string text = "# " + std::to_string(llvm.line) + " \\22";
    LLVMESCAPE(text, file);
    return text + "\\22\\0A";
}

// call void asm sideeffect inteldialect "...mov eax, [DWORD PTR $0]", "*m,~{rax}"(ptr elementtype(i32) %"X.3")
void LLVMEMITASMLINE(const ASMITEM *items) {
    if( COREOPTIONGET(OPT_ASM_SYNTAX) == ASMSYNTAX_ATT ) {
        ERRPOSTLINE(ERR_INVALID_COMMAND_LINE_OPTION,
                    "-asm att: with -gen llvm, ASM lines need -asm intel", ERRLINE_NONE);
        return ERRMUTE();
    }
    irinlineasm = llvm.hasassembly = true;
    ASMOPERANDS operands;
    std::string syntax, dialect;
    if( CORETARGETX86() ) syntax = ".intel_syntax noprefix", dialect = "inteldialect ";
    const std::string code = syntax + "\\0A" + placeinsource() + "\\09" + codeof(items, operands);
    std::string       constraints = operands.constraints;
    if( !isnaked() ) constraints.append(constraints.empty() ? "" : ",").append(clobbers());

    LLVMWRITELINE("call void asm sideeffect " + dialect + "\"" + code + "\", \"" + constraints + "\"("
                  + operands.values + ")");
}
