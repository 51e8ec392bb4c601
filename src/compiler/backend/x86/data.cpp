// Variables, their initialisers and literals as data lines.
//
// What the assembler needs for a module goes by the number of lines, so nothing is written that can be told
// from the lines before: variables without a value stand one behind the other, aligned where they have to be.

#include "backend/x86/data.h"

#include <algorithm>
#include <cstdio>

#include "ast/data.h"
#include "backend/ir.h"
#include "backend/x86/debug-types.h"
#include "backend/x86/sections.h"
#include "backend/x86/text.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "core/text.h"
#include "symbols/dump.h"
#include "symbols/linker-name.h"
#include "symbols/struct.h"
#include "symbols/var.h"

// Writes variables, their initialisers and literals as assembler data. At the end of the module
// X86DECLAREGLOBALS sorts the globals into variables and literals and passes the variables to
// declare, which also serves the static variables of procedures and the DATA tables. There a
// variable without an initialiser just gets room, while one with an initialiser goes through
// IREMITSYMBINITREE and is written value by value by the slots here. Two things are remembered
// between calls: the name of the variable being initialised, for warnings, and how far the section
// of unset variables has been filled.
constexpr unsigned ATTR_HASNAME = ATTR_SHARED | ATTR_STATIC | ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC;
constexpr int      VECTORALIGNMENT = 16;  // code of other compilers relies on it for variables of that size

bool X86ISINFRAME(const SYMBOLREC *var) { return !(var->attrib & ATTR_HASNAME); }

// ---- texts

std::string X86STRINGTEXT(std::string_view bytes) {
    std::string text;
    text.reserve(bytes.size());
    for( const char c : bytes ) {
        // By way of unsigned char, as a plain char may be negative and would bring its sign into
        // the digits.
        const unsigned code = static_cast<unsigned char>(c);
        if( c == '"' || c == '\\' ) {
            (text += '\\') += c;
        } else if( TXTNEEDSESCAPE(int(code), '"') ) {
            text += '\\';
            // Three octal digits each time, so that a digit which follows in the text is not taken
            // for part of the escape: byte 10 becomes \012.
            for( int shift = 6; shift >= 0; shift -= 3 ) text += char('0' + (code >> shift & 7));
        } else {
            text += c;
        }
    }
    return text;
}

// Always so many bytes: the rest are zeros.
static void puttext(std::string_view bytes, int64_t room) {
    // "AB" in 3 bytes is one line, .ascii "AB\0". In 6 bytes it is .ascii "AB" and then .zero 4.
    // An empty text in more than one byte needs the .zero line alone.
    const int64_t rest = room - int64_t(bytes.size());
    std::string   line = ".ascii \"" + X86STRINGTEXT(bytes);
    if( rest == 1 ) line += "\\0";
    if( !bytes.empty() || rest == 1 ) X86LINE(line + '"');
    if( rest > 1 ) X86DATA(".zero", rest);
}

static std::string widebytes(std::u32string_view text) {
    std::string bytes;
    // Lowest byte first, as x86 stores numbers: with characters of 2 bytes, 0x20AC becomes AC 20.
    for( const char32_t c : text )
        for( int i = 0; i < DTYPETB[env.wchartype].size; i++ ) bytes += char(uint32_t(c) >> 8 * i);
    return bytes;
}

// ---- values

static const char *directiveof(int size) {
    switch( size ) {
    case 1:  return ".byte";
    case 2:  return ".short";
    case 4:  return ".long";
    case 8:  return ".quad";
    default:
        ERRPOSTINTERNAL("_EMITVARINII");
        return ".quad";
    }
}

static int elementsize(const SYMBOLREC *sym) {
    // A reference holds an address, whatever the type it refers to.
    return sym->attrib & ATTR_REF ? env.pointersize : DTYPEROWOF(sym->type).size;
}

// Without the bits that have no room: assemblers warn of them.
static int64_t fitting(int64_t value, int size) {
    // Shifting up drops the spare bits and shifting back extends the sign: 255 in one byte becomes
    // -1, which is the same byte. With 8 bytes nothing is shifted.
    const int spare = 64 - 8 * size;
    return int64_t(uint64_t(value) << spare) >> spare;
}

void X86EMITVARINII(SYMBOLREC *sym, int64_t value) {
    const int  size = elementsize(sym);
    // A boolean is stored as 0 or 1, so other values become 1. A reference to one is an address
    // and has to keep its bits.
    const bool isboolean = DTYPEPLAIN(sym->type) == DT_BOOLEAN && !(sym->attrib & ATTR_REF);
    X86DATA(directiveof(size), isboolean ? value != 0 : fitting(value, size));
}

// .quad 0x3FF8000000000000 # 1.5
void X86EMITVARINIF(SYMBOLREC *sym, double value) {
    const int   size = elementsize(sym);
    // The bits are written instead of decimals, so the assembler has nothing to round. The decimal
    // number is only a comment, with 17 or 9 digits, enough to tell any two doubles or singles
    // apart.
    std::string line = std::string(directiveof(size)) + " " + TXTFLOATBITSHEX(value, size == 8);
    if( env.outputkept ) {
        char digits[40];
        snprintf(digits, sizeof digits, " # %.*g", size == 8 ? 17 : 9, value);
        line += digits;
    }
    X86LINE(line);
}

void X86EMITVARINIOFS(SYMBOLREC *, SYMBOLREC *target, int64_t ofs) {
    X86DATA(directiveof(env.pointersize), SYMBEMITNAME(SYMBSTORAGEOF(target)), ofs);
}

static std::string_view described;  // the variable whose initialiser is being written

// The line of its declaration is long gone.
template<class CHARS>
static CHARS cuttoroom(CHARS text, int64_t room) {
    // Room counts characters, not bytes, and a negative room leaves an empty text.
    if( int64_t(text.size()) > room ) {
        ERRWARNLINE(WARN_LITERAL_STRING_TOO_BIG, described, ERRLINE_NONE);
        text.resize(size_t(std::max<int64_t>(room, 0)));
    }
    return text;
}

void X86EMITVARINISTR(int64_t room, std::string_view text, int64_t) {
    // Room does not count the zero at the end, hence one more: "abc" with a room of 5 gives three
    // bytes of text and three zeros.
    puttext(cuttoroom(TXTDECODEESCAPES(text), room), room + 1);
}

void X86EMITVARINIWSTR(int64_t room, std::u16string_view text, int64_t) {
    // The text is cut while it still consists of characters, and only then turned into bytes, as
    // is the room with its closing zero.
    puttext(widebytes(cuttoroom(TXTDECODEESCAPESW(text), room)), (room + 1) * DTYPETB[env.wchartype].size);
}

void X86EMITVARINIPAD(int64_t bytes) { X86DATA(".zero", bytes); }
void X86EMITVARINISCOPEBEGIN(SYMBOLREC *, bool) {}
void X86EMITVARINISCOPEEND() {}

// ---- variables

static int alignmentof(const SYMBOLREC *var) {
    // This goes by the whole size, so four LONGs in an array are aligned to 16, but a single one
    // to 4. The result is at least 1, since putunset divides by it.
    if( SYMBGETREALSIZE(var) >= VECTORALIGNMENT ) return VECTORALIGNMENT;
    const DTYPE type = DTYPEPLAIN(var->type);
    const bool  isnumber = DTYPEROWOF(type).cls == DTCLASS_INTEGER || DTYPEROWOF(type).cls == DTCLASS_FLOAT;
    return std::max(isnumber ? elementsize(var) : SYMBTYPEALIGNMENT(type, var->subtype), 1);
}

// Programs copy the variables of a dynamic library, and have to know how large they are.
static void announce(SYMBOLREC *var) {
    if( !(var->attrib & ATTR_PUBLIC) ) return;
    const std::string name = X86QUOTEDNAME(SYMBEMITNAME(var));
    X86LINE(".globl " + name);
    // The type and size of a symbol are directives for ELF alone.
    if( !CORETARGETELF() ) return;
    X86LINE(".type " + name + ",@object");
    X86LINE(".size " + name + "," + std::to_string(SYMBGETREALSIZE(var)));
}

// On 32 bits the records of a procedure name its static variables.
static void describe(SYMBOLREC *var, bool isinitialised) {
    if( !(var->attrib & ATTR_LOCAL) || CORETARGET64BIT() ) X86DEBUGSTATICVAR(var, isinitialised);
}

void X86EMITVARINIBEGIN(SYMBOLREC *var) {
    // The slots for strings get no symbol, so the name is kept here for their warning.
    described = var->name;
    X86SECTION(X86SECTION_DATA);
    announce(var);
    // The padding goes before the label, which would otherwise name the address in front of it.
    if( const int alignment = alignmentof(var); alignment > 1 ) X86DATA(".balign", alignment);
    X86LABEL(SYMBEMITNAME(var));
}

void X86EMITVARINIEND(SYMBOLREC *var) { describe(var, true); }

// .comm X$,8,8   Windows wants the alignment as a power of two.
static void putcommon(SYMBOLREC *var) {
    int alignment = alignmentof(var);
    // 16 becomes 4 and 8 becomes 3. Halving is right for the smaller ones: 4, 2 and 1 become 2, 1
    // and 0.
    if( CORETARGETCOFF() ) alignment = alignment == 16 ? 4 : alignment == 8 ? 3 : alignment / 2;
    X86LINE(".comm " + X86QUOTEDNAME(SYMBEMITNAME(var)) + "," + std::to_string(SYMBGETREALSIZE(var)) + ","
            + std::to_string(alignment));
}

static void putunset(SYMBOLREC *var) {
    static int64_t end;  // of the variables since the section was opened
    // The linker makes room for a common variable, so it leaves both the section and the count
    // alone.
    if( var->attrib & ATTR_COMMON ) return putcommon(var);

    const int64_t size = SYMBGETREALSIZE(var);
    const int     alignment = alignmentof(var);
    // Opening the section aligns it to 16, the largest alignment asked for here, so counting from
    // 0 tells where each variable lies.
    if( X86SECTION(X86SECTION_BSS) ) {
        X86DATA(".balign", VECTORALIGNMENT);
        end = 0;
    }
    announce(var);
    // After a variable of 1 byte, one of 8 needs .balign and the count goes from 1 to 8, then to
    // 16 behind it. One of 4 bytes that follows needs no line.
    if( end % alignment != 0 ) {
        X86DATA(".balign", alignment);
        end += alignment - end % alignment;
    }
    X86LABEL(SYMBEMITNAME(var));
    X86DATA(".zero", size);
    end += size;
}

static void explain(SYMBOLREC *var) {
    X86COMMENT("global var=" + std::string(SYMBEMITNAME(var)));
    X86COMMENT("symbdump=" + SYMBDUMPTOSTR(var));
    if( var->attrib & ATTR_EXTERN ) X86COMMENT("Is extern");
    else if( var->var.initree && !(var->stats & STAT_ACCESSED) ) X86COMMENT("Not accessed");
}

static void declare(SYMBOLREC *var) {
    if( env.outputkept ) explain(var);
    // These get no data here. An extern variable, for one, is defined by another module.
    if( (var->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC | ATTR_EXTERN)) || (var->stats & STAT_JUMPTB) ) return;
    if( !var->var.initree ) {
        putunset(var);
        describe(var, false);
    } else if( (var->stats & STAT_ACCESSED) || (var->attrib & ATTR_PUBLIC) ) {
        // A variable that nobody reads is left out with its initialiser, unless it is public and
        // other modules may want it. Its debug record comes from X86EMITVARINIEND.
        IREMITSYMBINITREE(var);
    }
}

void X86PROCALLOCSTATICVARS(SYMBOLREC *first) {
    for( SYMBOLREC *sym = first; sym; sym = sym->next ) {
        // Blocks have tables of their own, so static variables inside nested scopes are found by
        // descending into them.
        if( sym->kind == SYMB_SCOPE ) X86PROCALLOCSTATICVARS(sym->block.symtb.head);
        else if( sym->kind == SYMB_VAR && (sym->attrib & ATTR_STATIC) ) declare(sym);
    }
}

// ---- literals

static void openliterals() {
    const bool isconstant = !CORETARGET64BIT() && CORETARGETELF();
    X86SECTION(isconstant ? X86SECTION_CONSTANTS : X86SECTION_DATA);
}

static void putliteral(SYMBOLREC *literal) {
    const DTYPE type = DTYPEPLAIN(literal->type);
    const int   charsize = DTYPETB[env.wchartype].size;
    // Texts are written only if something used them. Other literals are numbers and are written in
    // any case.
    if( DTYPEISCHARS(type) && !(literal->stats & STAT_ACCESSED) ) return;
    openliterals();
    if( type == DT_ZSTRING ) {
        X86LABEL(SYMBEMITNAME(literal));
        // The length of a literal is taken as bytes here and for wide texts below, with nothing
        // added for a closing zero, unlike the room of the initialiser slots.
        puttext(TXTDECODEESCAPES(SYMBLITTEXT(literal)), literal->length);
    } else if( type == DT_WSTRING ) {
        if( charsize > 1 ) X86DATA(".balign", charsize);
        X86LABEL(SYMBEMITNAME(literal));
        puttext(widebytes(TXTDECODEESCAPESW(SYMBLITWTEXT(literal))), literal->length);
    } else {
        X86DATA(".balign", VECTORALIGNMENT);
        X86LABEL(SYMBEMITNAME(literal));
        // The literal keeps its number as text, which goes behind the directive unchanged.
        X86LINE(std::string(directiveof(DTYPEROWOF(type).size)) + " " + std::string(SYMBLITTEXT(literal)));
    }
}

// An initialiser may be what uses a literal, so these come last.
void X86DECLAREGLOBALS() {
    std::vector<SYMBOLREC *> vars, literals;
    SYMBFOREACHGLOBAL({ SYMB_VAR }, [&](SYMBOLREC *var) {
        // DATA tables are passed over here because the walk below declares them, and they would be
        // written twice.
        if( var->attrib & ATTR_LITERAL ) literals.push_back(var);
        else if( !ASTISDATATABLE(var) ) vars.push_back(var);
    });
    for( SYMBOLREC *var : vars ) declare(var);
    IRWALKDATATABLES(declare);
    for( SYMBOLREC *literal : literals ) putliteral(literal);
}
