// Data types as numbers, and calling conventions: what targets, symbols and code generators all speak of.

#pragma once

#include <cstdint>

// One word: base type, pointer levels, one const bit per level, and the back ends' alias type.
using DTYPE = uint32_t;

// The base types, rows of the data-type table.
enum DTBASE : unsigned {
    DT_ANY, DT_BOOLEAN, DT_BYTE, DT_UBYTE, DT_ZSTRING, DT_SHORT, DT_USHORT, DT_WSTRING,
    DT_INTEGER, DT_UINTEGER, DT_ENUM, DT_LONG, DT_ULONG, DT_LONGINT, DT_ULONGINT,
    DT_SINGLE, DT_DOUBLE, DT_STRING, DT_FIXSTR, DT_VALIST, DT_STRUCT, DT_NAMESPACE,
    DT_FUNCTION, DT_FWDREF, DT_POINTER, DT_XMMWORD,
    DT_COUNT
};

constexpr DTYPE DT_BASEMASK     = 0x1f;
constexpr DTYPE DT_PTRMASK      = 0x1e0;
constexpr DTYPE DT_PLAINMASK    = DT_BASEMASK | DT_PTRMASK;
constexpr DTYPE DT_CONSTMASK    = 0x3fe00;
constexpr DTYPE DT_CONST        = 0x200;       // the value itself is const; one bit up per pointer level
constexpr DTYPE DT_BYREF        = 0x80000;     // stands for a reference; only names and dumps show it
constexpr DTYPE DT_ALIASMASK    = 0x1f00000;
constexpr DTYPE DT_NONE         = 0x80000000;  // no data type
constexpr unsigned DT_PTRSHIFT   = 5;
constexpr unsigned DT_ALIASSHIFT = 20;
constexpr unsigned DT_MAXPTR     = 8;

constexpr DTBASE   DTYPEBASE(DTYPE t)     { return DTBASE(t & DT_BASEMASK); }
constexpr unsigned DTYPEPTRS(DTYPE t)     { return (t & DT_PTRMASK) >> DT_PTRSHIFT; }
constexpr bool     DTYPEISPTR(DTYPE t)    { return (t & DT_PTRMASK) != 0; }
constexpr bool     DTYPEISNONE(DTYPE t)   { return (t & DT_NONE) != 0; }
constexpr bool     DTYPEISCONST(DTYPE t)  { return (t & DT_CONST) != 0; }
// Behind so many pointer levels
constexpr bool     DTYPEISCONSTAT(DTYPE t, unsigned level) { return (t & DT_CONST << level) != 0; }
constexpr DTBASE   DTYPEALIAS(DTYPE t)    { return DTBASE((t & DT_ALIASMASK) >> DT_ALIASSHIFT); }
// Base type and pointer levels alone: two types are the same when these and their subtypes are equal.
constexpr DTYPE    DTYPEPLAIN(DTYPE t)    { return t & DT_PLAINMASK; }
constexpr DTBASE   DTYPEROWINDEX(DTYPE t) { return DTYPEISPTR(t) ? DT_POINTER : DTYPEBASE(t); }
constexpr bool     DTYPEISUDT(DTYPE t)    { return DTYPEPLAIN(t) == DT_STRUCT; }
constexpr bool     DTYPEISCHARS(DTYPE t)  { return DTYPEPLAIN(t) == DT_ZSTRING || DTYPEPLAIN(t) == DT_WSTRING; }
// A text that the variable itself holds
constexpr bool     DTYPEISBUFFER(DTYPE t) { return DTYPEISCHARS(t) || DTYPEPLAIN(t) == DT_FIXSTR; }
// A base type behind so many pointer levels, without constness.
constexpr DTYPE    DTYPEPTRTO(DTYPE base, unsigned levels = 1) { return base + (levels << DT_PTRSHIFT); }
constexpr DTYPE    DTYPEADDPTR(DTYPE t) {
    return (DTYPEPLAIN(t) + (1u << DT_PTRSHIFT)) | ((t & DT_CONSTMASK) << 1 & DT_CONSTMASK) | (t & DT_ALIASMASK);
}
constexpr DTYPE    DTYPEDROPPTR(DTYPE t) {
    return (DTYPEPLAIN(t) - (1u << DT_PTRSHIFT)) | ((t & DT_CONSTMASK) >> 1 & DT_CONSTMASK) | (t & DT_ALIASMASK);
}

constexpr DTYPE DT_ANYPTR     = DTYPEPTRTO(DT_ANY);
constexpr DTYPE DT_ZSTRINGPTR = DTYPEPTRTO(DT_ZSTRING);
constexpr DTYPE DT_WSTRINGPTR = DTYPEPTRTO(DT_WSTRING);
constexpr DTYPE DT_PROCPTR    = DTYPEPTRTO(DT_FUNCTION);

enum CALLCONV : unsigned char {
    CALLCONV_NONE, CALLCONV_STDCALL, CALLCONV_STDCALLMS, CALLCONV_CDECL, CALLCONV_PASCAL,
    CALLCONV_THISCALL, CALLCONV_FASTCALL
};
