// The runtime library as the compiler knows it: every routine's declaration, and how calls find it.
//
// The builders in this folder turn statements and built-in functions into calls. An expression's
// builder returns the call, or null when an argument does not fit; a statement's builder appends it.
//
// Routines are found by their row in table.inc, which the compiler looks up while it is compiled
// itself: a name that is not in the table does not build.

#pragma once

#include <concepts>
#include <initializer_list>
#include <iterator>

#include "ast/ast.h"

constexpr uint32_t RTLHASHNAME(const char *name) {
    uint32_t hash = 2166136261u;
    while( *name ) hash = (hash ^ uint8_t(*name++)) * 16777619u;
    return hash;
}

inline constexpr uint32_t RTLNAMEHASHES[] = {
#define ROW( name, ... ) RTLHASHNAME(name),
#include "runtime-calls/table.inc"
#undef ROW
};
constexpr int RTLROWCOUNT = std::size(RTLNAMEHASHES);

void RTLNOSUCHROUTINE();  // nowhere defined: its name in an error of the C++ compiler says what is wrong

// A routine's name: the number of the first row that has it.
struct RTLNAME {
    const char *text;
    int         row = 0;

    consteval RTLNAME(const char *name) : text(name) {
        const uint32_t hash = RTLHASHNAME(name);
        while( row < RTLROWCOUNT && RTLNAMEHASHES[row] != hash ) row++;
        if( row == RTLROWCOUNT ) RTLNOSUCHROUTINE();
    }
};

void RTLDECLAREALL();
void RTLRELEASEALL();

// The first declaration of the name; null after an error when the dialect has none.
SYMBOLREC *RTLPROC(RTLNAME name);

// ---- calls

struct RTLARG {
    ASTNODEREC *expr;                     // null: the parameter's default
    DTYPE       type = DT_NONE;           // in place of the expression's own
    PARAMMODE   mode = PARAMMODE_UNSET;   // in place of the parameter's own

    RTLARG(ASTNODEREC *expr, DTYPE type = DT_NONE, PARAMMODE mode = PARAMMODE_UNSET)
        : expr(expr), type(type), mode(mode) {}
    template<std::integral T> RTLARG(T value) : RTLARG(constant(value)) {}

private:
    static ASTNODEREC *constant(int64_t value);
};

// Null when the routine is missing or an argument does not fit, which was reported.
ASTNODEREC *RTLCALL(SYMBOLREC *proc, std::initializer_list<RTLARG> args);
inline ASTNODEREC *RTLCALL(RTLNAME name, std::initializer_list<RTLARG> args) { return RTLCALL(RTLPROC(name), args); }
// One more argument, for routines that take any number; false when it does not fit.
bool RTLADDARG(ASTNODEREC *call, const RTLARG &arg);
ASTNODEREC *RTLCALLOVERLOADED(SYMBOLREC *proc, ASTNODEREC *first, ASTNODEREC *second = nullptr);

// A call as a statement; false for null.
bool RTLAPPEND(ASTNODEREC *call);
// The same for a routine that returns an error number.
bool RTLAPPENDCHECKED(ASTNODEREC *call);
// What may stand as a statement or as a function: both return the call.
inline ASTNODEREC *RTLSTMTORFUNC(ASTNODEREC *call, bool isfunction) {
    if( !isfunction ) RTLAPPENDCHECKED(call);
    return call;
}

// ---- choosing a routine

// One for each integer type, from byte to ulongint, when a routine's parameter has the very type.
struct RTLINTEGERROUTINES {
    RTLNAME of[SIZECLASS_ULONGINT];
};
// Null for what is no integer. Pointers count as integers.
inline const RTLNAME *RTLINTEGERROUTINE(const RTLINTEGERROUTINES &routines, DTYPE type) {
    const DTSIZECLASS size = DTYPEROWOF(type).sizeclass;
    return size >= SIZECLASS_BYTE && size <= SIZECLASS_ULONGINT ? &routines.of[size - SIZECLASS_BYTE] : nullptr;
}

// ---- arguments

inline int RTLFLAG(bool on) { return on ? -1 : 0; }
// What a routine is told of a text's room: -1 a string, 0 unknown, else the length with its terminator.
int64_t RTLSTRSIZEARG(const ASTNODEREC *expr, DTYPE type);
inline int64_t RTLSTRSIZEARG(const ASTNODEREC *expr) { return RTLSTRSIZEARG(expr, expr->type); }
int64_t RTLEXPRSIZEARG(const ASTNODEREC *expr);
// The flag beside the room of a target: the rest of a fixed-length string is filled.
inline int RTLFIXEDARG(DTYPE type) { return RTLFLAG(DTYPEPLAIN(type) == DT_FIXSTR); }
inline bool RTLISWIDE(const ASTNODEREC *expr) { return DTYPEPLAIN(expr->type) == DT_WSTRING; }
