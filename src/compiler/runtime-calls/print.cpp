// Calls for PRINT, LPRINT, WRITE and PRINT USING.

#include "runtime-calls/print.h"

#include "ast/const.h"
#include "ast/conv.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "core/core.h"

// Turns each item of a print statement into a runtime call and appends it as a statement.
// RTLCALLPRINT and RTLCALLWRITE pick a family of routines and hand over to printitem, which
// converts the item, chooses the routine by the type it then has and passes the mask. PRINT USING
// takes another path: a call with the format, a call for each item and a closing one, with its own
// choice of routines. The printer libraries are added both here, by direct calls, and through the
// callback form, which is why the parameter is ignored.
bool RTLADDPRINTERLIBS(SYMBOLREC *) {
    if( env.targetbits & TARGET_WINDOWSAPI ) {
        CORELIBRARYADD("winspool");
        CORELIBRARYADD("gdi32");
    }
    return true;
}

// Beside what follows an item
constexpr int PRINT_QB        = 0x10;
constexpr int PRINT_USINGLAST = int(0x80000001);

namespace {
// The routines of one statement, by what they print.
struct PRINTFAMILY {
    RTLNAME nothing, boolean, string, wstring, single, dbl;
    // RTLINTEGERROUTINE picks by position, so FAMILY must list these from byte to ulongint.
    RTLINTEGERROUTINES integers;
};
}

#define FAMILY( prefix ) { \
    prefix "Void", prefix "Bool", prefix "String", prefix "Wstr", prefix "Single", prefix "Double", \
    { { prefix "Byte", prefix "UByte", prefix "Short", prefix "UShort", \
        prefix "Int", prefix "UInt", prefix "Longint", prefix "ULongint" } } }

static constexpr PRINTFAMILY printing = FAMILY( "zq_Print" );
static constexpr PRINTFAMILY lprinting = FAMILY( "zq_LPrint" );
static constexpr PRINTFAMILY writing = FAMILY( "zq_Write" );

static bool isobject(DTYPE type) { return DTYPEISUDT(type) || DTYPEPLAIN(type) == DT_ENUM; }

// Structures print what they become as a text, pointers their address.
static bool prepareitem(ASTNODEREC *&item) {
    ASTUDTCASTTOSTR(item);
    // A null from the cast makes printitem give up before it reads the item's type.
    if( isobject(item->type) ) item = ASTTRYCASTOVERLOAD(DT_STRING, nullptr, item);
    else if( DTYPEISPTR(item->type) ) item = ASTCREATECONV(DT_UINTEGER, nullptr, item);
    return item != nullptr;
}

static const RTLNAME *routineof(const PRINTFAMILY &family, DTYPE type) {
    type = DTYPEPLAIN(type);
    switch( type ) {
    case DT_BOOLEAN: return &family.boolean;
    case DT_ZSTRING: case DT_STRING: case DT_FIXSTR: return &family.string;
    case DT_WSTRING: return &family.wstring;
    case DT_SINGLE:  return &family.single;
    case DT_DOUBLE:  return &family.dbl;
    default:         return RTLINTEGERROUTINE(family.integers, type);
    }
}

static bool printitem(const PRINTFAMILY &family, ASTNODEREC *file, ASTNODEREC *item, int mask) {
    if( !item ) return RTLAPPEND(RTLCALL(family.nothing, { file, mask }));
    if( !prepareitem(item) ) return false;
    // File 0 as a constant is the screen. This comes before routineof, so the routine fits the
    // type that the item has afterwards.
    if( file->kind == NODE_CONST && ASTCONSTISZERO(file) ) item = ASTLETTERSFORSCREEN(item);
    const RTLNAME *routine = routineof(family, item->type);
    return routine && RTLAPPEND(RTLCALL(*routine, { file, item, mask }));
}

// In the qb dialect the mask of a line end becomes 1 | 0x10 = 0x11.
bool RTLCALLPRINT(ASTNODEREC *file, ASTNODEREC *item, PRINTEND end, bool printer) {
    return printitem(printer ? lprinting : printing, file, item, COREISQB() ? end | PRINT_QB : end);
}

bool RTLCALLWRITE(ASTNODEREC *file, ASTNODEREC *item, PRINTEND end) { return printitem(writing, file, item, end); }

// Screen and printer share these two routines, so the routine alone can't tell that a printer is
// meant; the libraries are added here.
bool RTLCALLPRINTTABSPC(ASTNODEREC *file, ASTNODEREC *value, bool istab, bool printer) {
    if( printer ) RTLADDPRINTERLIBS();
    return RTLAPPEND(RTLCALL(istab ? RTLNAME("zq_PrintTab") : RTLNAME("zq_PrintSPC"), { file, value }));
}

// ---- PRINT USING

bool RTLCALLPRINTUSINGINIT(ASTNODEREC *format, bool printer) {
    return RTLAPPEND(RTLCALL(printer ? RTLNAME("zq_LPrintUsingInit") : RTLNAME("zq_PrintUsingInit"), { format }));
}

// Smaller integers share the routine of the widest type with their sign: a SHORT goes to the
// LONGINT one.
static RTLNAME usingroutine(DTYPE type) {
    switch( DTYPEPLAIN(type) ) {
    case DT_BOOLEAN: return "zq_PrintUsingBoolean";
    case DT_BYTE: case DT_SHORT: case DT_INTEGER: case DT_LONG: case DT_LONGINT: return "zq_PrintUsingLongint";
    case DT_UBYTE: case DT_USHORT: case DT_UINTEGER: case DT_ULONG: case DT_ULONGINT: return "zq_PrintUsingULongint";
    case DT_ZSTRING: case DT_STRING: case DT_FIXSTR: return "zq_PrintUsingStr";
    case DT_WSTRING: return "zq_PrintUsingWstr";
    case DT_SINGLE:  return "zq_PrintUsingSingle";
    default:         return "zq_PrintUsingDouble";
    }
}

bool RTLCALLPRINTUSING(ASTNODEREC *file, ASTNODEREC *item, PRINTEND end, bool printer) {
    if( printer ) RTLADDPRINTERLIBS();
    if( !item ) return false;
    ASTUDTCASTTOSTR(item);
    if( isobject(item->type) ) item = ASTTRYCASTOVERLOAD(DT_DOUBLE, nullptr, item);
    if( !item ) return false;
    // A zone counts as PRINT_GOON here; what matters to these routines is whether the item ends
    // the line.
    const int mask = end == PRINT_NEWLINE ? PRINT_USINGLAST : PRINT_GOON;
    return RTLAPPEND(RTLCALL(usingroutine(item->type), { file, item, mask }));
}

// The null file takes the parameter's default. The cast is needed because RTLARG takes integral
// types, and an enum is none.
void RTLCALLPRINTUSINGSHOW() { ASTAPPENDPARTSTMT(RTLCALL(printing.nothing, { nullptr, int(PRINT_GOON) })); }

bool RTLCALLPRINTUSINGEND(ASTNODEREC *file, bool printer) {
    if( printer ) RTLADDPRINTERLIBS();
    return RTLAPPEND(RTLCALL("zq_PrintUsingEnd", { file }));
}

ASTNODEREC *RTLCALLWIDTHDEV(ASTNODEREC *device, ASTNODEREC *width, bool isfunction) {
    RTLADDPRINTERLIBS();
    return RTLSTMTORFUNC(RTLCALL("zq_WidthDev", { device, width }), isfunction);
}
