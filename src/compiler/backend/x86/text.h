// x86 instructions as records, printed in the syntax of whoever reads the file.
//
// Both assembler backends write through here. A file that stays (env.outputkept) is in Intel syntax, with
// comments. What only the assembler reads is in AT&T syntax, which it takes in half the time; the few
// instructions whose AT&T form is not known here go out in Intel syntax between two directives.
//
// The last instruction is remembered until the next one comes, so that the two can be looked at together.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// General registers as the processor numbers them, then the vector registers and the x87 stack
enum X86REG : signed char {
    RIP = -2, NOREG,
    RAX, RCX, RDX, RBX, RSP, RBP, RSI, RDI, R8, R9, R10, R11, R12, R13, R14, R15,
    XMM0, ST0 = XMM0 + 16, REG_COUNT = ST0 + 8
};

// A register, a number, or memory at name + value + base + index * scale
struct X86OPERAND {
    enum KIND : uint8_t { NONE, REG, MEM, IMM } kind = NONE;
    X86REG           reg = NOREG;    // of MEM: the base, RIP with a name on 64 bits
    X86REG           index = NOREG;
    uint8_t          scale = 1;
    int64_t          value = 0;
    std::string_view name = {};      // of IMM: the address of the name, plus value
    std::string_view relocation = {};  // behind the name of MEM: "@GOTPCREL"
};

inline X86OPERAND X86REGISTER(X86REG reg) { return { X86OPERAND::REG, reg }; }
inline X86OPERAND X86NUMBER(int64_t value) { return { .kind = X86OPERAND::IMM, .value = value }; }
inline X86OPERAND X86ADDRESSOF(std::string_view name, int64_t offset = 0) {
    return { .kind = X86OPERAND::IMM, .value = offset, .name = name };
}
inline X86OPERAND X86MEMORY(X86REG base, int64_t offset) {
    return { .kind = X86OPERAND::MEM, .reg = base, .value = offset };
}
inline X86OPERAND X86MEMORY(std::string_view name, int64_t offset, X86REG base = NOREG) {
    return { .kind = X86OPERAND::MEM, .reg = base, .value = offset, .name = name };
}

// ---- the module's text

void X86TEXTBEGIN();
void X86TEXTEND();    // everything is with IRWRITE
void X86TEXTFLUSH();  // a procedure ends: its text goes to the file

// How large the frame is shows when the body ends: what is written between these two goes to the file first,
// before everything since the last flush.
void X86PROLOGUEBEGIN();
void X86PROLOGUEEND();

// Mnemonics and the order of operands are Intel's, whichever syntax is printed. `size` is the operation's,
// in bytes: it gives registers their names, and memory its width. 0: the instruction needs none. The names of
// operands and labels are views that must live until the next line, as symbols' names do.
void X86OP(const char *mnemonic, int size, const X86OPERAND &dest = {}, const X86OPERAND &source = {},
           const X86OPERAND &third = {});
void X86WIDEN(bool issigned, X86REG dest, int size, const X86OPERAND &source, int sourcesize);
void X86JUMP(const char *mnemonic, std::string_view label);
void X86CALL(std::string_view name);
void X86LABEL(std::string_view label);

void X86LINE(std::string_view directive);                // ".globl main", as it stands
// An instruction as a text, in Intel syntax; `place`: # 12 "prog.bas"
void X86INTELLINE(std::string_view line, std::string_view place = {});
bool X86SECTION(std::string_view section);               // ".data"; false: it is the current one
void X86DATA(const char *directive, int64_t value);      // ".long 5"
void X86DATA(const char *directive, std::string_view name, int64_t offset = 0);  // ".quad X$+8"
// ".quad .L_0005-F": what stands behind the directive is a name in quotes if need be, a distance from one, or a number.
void X86EXPRESSION(std::string_view directive, std::string_view value);
// A procedure's label follows: ".globl main", and what makes linkers and profilers take it for code.
void X86PROCNAME(std::string_view name, bool isglobal);
void X86SIZE(std::string_view name);                     // ".size main,.-main"
void X86COMMENT(std::string_view text);                  // only in a file that stays

// ---- records of lines, which stand in front of their first instruction

// In front of the next one `write` is called, and no more what was to be called there; null: nothing is.
void X86BEFORECODE(void (*write)());
// A line of the program's own assembly follows. Behind one that opens another section, a macro, a repetition or a
// condition, its lines have no records. What we write then is code again, whatever was left open.
void X86BEFOREASSEMBLY(std::string_view line);

// A name as the assembler takes it: in quotes when it holds more than letters, digits and "_.$".
std::string X86QUOTEDNAME(std::string_view name);

// "DWORD PTR ", or nothing
std::string_view X86WIDTHNAME(int size);

// Intel's name of a register at so many bytes: "eax", "xmm3", "st(1)"
std::string_view X86REGNAME(X86REG reg, int size);
