// Static data of the LLVM emitter: variables, literals, initialisers, compile-time information.
//
// An initialised variable is one flat packed structure: @X = global <{ i32, [4 x i8], ptr }> <{ ... }>. All gaps
// are written, so rows, nested structures and unions need nothing special.

#include "backend/llvm/llvm.h"

#include <algorithm>

#include "ast/data.h"
#include "core/env.h"
#include "core/escape.h"

// ---- characters

void LLVMESCAPE(std::string &out, std::string_view bytes) {
    for( const char c : bytes ) {
        // A plain char may be signed, and a negative one would index the digits out of range. A
        // quote, 0x22, comes out as \22.
        const auto byte = static_cast<unsigned char>(c);
        if( TXTNEEDSESCAPE(byte, '"') )
            out.append("\\").append(1, "0123456789ABCDEF"[byte >> 4]).append(1, "0123456789ABCDEF"[byte & 15]);
        else out += c;
    }
}

// The bytes of wide characters as the target stores them
static std::string widebytes(std::u32string_view text) {
    const int   size = DTYPETB[env.wchartype].size;
    std::string bytes;
    // Bytes go out in the target's order, not the host's: with a size of 2, the letter A gives 41
    // 00 on a little-endian target and 00 41 on a big-endian one.
    for( const char32_t c : text )
        for( int i = 0; i < size; i++ ) bytes += char(c >> 8 * (CORETARGETBIGENDIAN() ? size - 1 - i : i));
    return bytes;
}

// c"abc\00"
static std::string characters(std::string bytes, int64_t length) {
    // Cuts a longer text and fills a shorter one with zeros, since LLVM rejects a c"..." whose
    // byte count differs from its array type.
    bytes.resize(size_t(length));
    std::string text = "c\"";
    LLVMESCAPE(text, bytes);
    return text + "\"";
}

std::string LLVMLITERAL(SYMBOLREC *literal) {
    const bool        iswide = DTYPEBASE(literal->type) == DT_WSTRING;
    const std::string name = LLVMNAME(literal), type = LLVMBYTES(literal->length);
    // The first request writes the constant; later ones for the same name just get the name back.
    if( llvm.written.insert(name).second ) {
        const std::string bytes = iswide ? widebytes(TXTDECODEESCAPESW(SYMBLITWTEXT(literal)))
                                         : TXTDECODEESCAPES(SYMBLITTEXT(literal));
        const int         align = iswide ? DTYPETB[env.wchartype].size : 1;
        IRWRITE(name + " = private unnamed_addr constant " + type + " " + characters(bytes, literal->length)
                + ", align " + std::to_string(align) + "\r\n");
    }
    return name;
}

// ---- variables

static std::string linkage(const SYMBOLREC *var) {
    // STATIC gives internal linkage unless COMMON, EXTERN or PUBLIC is also set, as those names
    // must stay visible to the linker.
    if( (var->attrib & ATTR_STATIC) && !(var->attrib & (ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC)) ) return "internal ";
    const std::string locality = COREOPTIONGET(OPT_PIC) ? "" : "dso_local ";
    return var->attrib & ATTR_COMMON ? "common " + locality : locality;
}

// @"\01X$" = internal global i32 zeroinitializer, align 8
static void writevariable(SYMBOLREC *var, const std::string &words, const std::string &type, std::string_view value) {
    const std::string name = LLVMNAME(var);
    // The first text written under a name wins and later ones are dropped, so a definition has to
    // come before a declaration of the same name.
    if( !llvm.written.insert(name).second ) return;
    std::string text = name + " = " + words + "global " + type;
    // An empty value marks a declaration, which gets neither initialiser nor alignment.
    if( !value.empty() ) text.append(" ").append(value).append(", align ").append(std::to_string(LLVMVARALIGNMENT()));
    IRWRITE(text + "\r\n");
}

static void define(SYMBOLREC *var) {
    if( var->var.initree ) return IREMITSYMBINITREE(var);
    writevariable(var, linkage(var), LLVMVARTYPE(var), "zeroinitializer");
}

static void defineifused(SYMBOLREC *var) {
    // Leaves out a variable that has an initialiser but is neither accessed nor public. One
    // without an initialiser is defined even if unused.
    if( !var->var.initree || (var->stats & STAT_ACCESSED) || (var->attrib & ATTR_PUBLIC) ) define(var);
}

static void declare(SYMBOLREC *var) {
    writevariable(var, COREOPTIONGET(OPT_PIC) ? "external " : "external dso_local ", LLVMVARTYPE(var), "");
}

static bool hasstorage(const SYMBOLREC *var) {
    return !(var->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC | ATTR_LITERAL));
}

void LLVMGLOBALS() {
    // Declarations wait until both walks are done. Written earlier, one would claim its name in
    // llvm.written and suppress a definition that follows.
    std::vector<SYMBOLREC *> external;
    SYMBFOREACHGLOBAL({ SYMB_VAR }, [&](SYMBOLREC *var) {
        if( !hasstorage(var) || ASTISDATATABLE(var) ) return;
        if( !(var->attrib & ATTR_EXTERN) || (var->attrib & (ATTR_COMMON | ATTR_PUBLIC)) ) defineifused(var);
        else if( var->stats & STAT_ACCESSED ) external.push_back(var);
    });
    IRWALKDATATABLES(defineifused);
    for( SYMBOLREC *var : external ) declare(var);
}

void LLVMPROCALLOCSTATICVARS(SYMBOLREC *first) {
    for( SYMBOLREC *sym = first; sym; sym = sym->next ) {
        // Statics of nested scopes are found by recursion, as they too need a module-level
        // definition.
        if( sym->kind == SYMB_SCOPE ) LLVMPROCALLOCSTATICVARS(sym->block.symtb.head);
        else if( sym->kind == SYMB_VAR && (sym->attrib & ATTR_STATIC) && hasstorage(sym) ) define(sym);
    }
}

// ---- initialisers

static struct {
    // State of the one initialiser being built, from LLVMEMITVARINIBEGIN to LLVMEMITVARINIEND.
    // Both texts grow in step: after an i32 5 and two bytes of padding, types is "i32, [2 x i8]"
    // and values is "i32 5, [2 x i8] zeroinitializer".
    std::string types, values;
    int         elements;
} ini;

static void addelement(const std::string &type, const std::string &value) {
    if( ini.elements++ > 0 ) {
        ini.types += ", ";
        ini.values += ", ";
    }
    ini.types += type;
    ini.values.append(type).append(" ").append(value);
}

static DTYPE elementtype(const SYMBOLREC *sym) {
    const DTYPE type = DTYPEPLAIN(sym->type);
    // A reference is stored as the address of its target, so its element is a pointer.
    return sym->attrib & ATTR_REF ? DTYPEADDPTR(type) : type;
}

void LLVMEMITVARINIBEGIN(SYMBOLREC *) { ini = {}; }

void LLVMEMITVARINIEND(SYMBOLREC *var) {
    // The type is put together from the elements, since it must match the values, padding
    // included.
    writevariable(var, linkage(var), "<{ " + ini.types + " }>", "<{ " + ini.values + " }>");
}

void LLVMEMITVARINII(SYMBOLREC *sym, int64_t value) {
    const DTYPE       type = elementtype(sym);
    // Any non-zero boolean is stored as 1, so -1 becomes 1.
    const std::string number = LLVMINTEGER(type == DT_BOOLEAN ? value != 0 : value, DTYPEROWOF(type).size);
    // LLVM accepts no plain integer as a ptr value, so the number is cast from the word type.
    if( !DTYPEISPTR(type) ) addelement(LLVMTYPETEXT(type), number);
    else addelement("ptr", LLVMCAST(number, LLVMWORDTYPE(), "ptr", false));
}

void LLVMEMITVARINIF(SYMBOLREC *sym, double value) {
    addelement(LLVMTYPETEXT(sym->type), LLVMREAL(value, DTYPEPLAIN(sym->type) == DT_SINGLE));
}

void LLVMEMITVARINIOFS(SYMBOLREC *sym, SYMBOLREC *target, int64_t ofs) {
    VREGREC address = {};
    address.kind = VREG_OFS;
    address.type = elementtype(sym);
    address.sym = target;
    address.ofs = ofs;
    addelement(LLVMTYPETEXT(address.type), LLVMLOADVREG(&address));
}

static void addcharacters(const std::string &bytes, int64_t length) {
    addelement(LLVMBYTES(length), characters(bytes, length));
}

void LLVMEMITVARINISTR(int64_t room, std::string_view text, int64_t length) {
    std::string bytes = TXTDECODEESCAPES(text);
    // Cutting to room before the padding to room + 1 keeps the final zero: "hello" with room 3
    // gives "hel" and a zero in [4 x i8]. A negative count is taken as 0.
    bytes.resize(size_t(std::max<int64_t>(0, std::min(room, length))));
    addcharacters(bytes, room + 1);
}

void LLVMEMITVARINIWSTR(int64_t room, std::u16string_view text, int64_t length) {
    std::u32string wide = TXTDECODEESCAPESW(text);
    wide.resize(size_t(std::max<int64_t>(0, std::min(room, length))));
    // Room counts characters, the array bytes: room 3 with 2-byte characters gives 8 bytes,
    // terminator included.
    addcharacters(widebytes(wide), (room + 1) * DTYPETB[env.wchartype].size);
}

void LLVMEMITVARINIPAD(int64_t bytes) {
    // Zero or less adds no element.
    if( bytes > 0 ) addelement(LLVMBYTES(bytes), "zeroinitializer");
}

// ---- compile-time information: words, each with a zero behind it

static std::string ctinf;

void LLVMEMITZQCTINFBEGIN(std::string_view) { ctinf.clear(); }
// The words "ab" and "c" make five bytes: ab, zero, c, zero.
void LLVMEMITZQCTINFSTRING(std::string_view word) { ctinf.append(word).append(1, '\0'); }

void LLVMEMITZQCTINFEND() {
    const bool        isdarwin = CORETARGETMACHO();
    const std::string type = LLVMBYTES(int64_t(ctinf.size()));
    IRWRITE("@__zqctinf = internal constant " + type + " " + characters(ctinf, int64_t(ctinf.size()))
            + ", section \"" + (isdarwin ? "__DATA,zqctinf" : ".zqctinf") + "\"\r\n");
    // No code refers to the constant, so without this entry LLVM could delete it as unused.
    IRWRITE("@llvm.used = appending global [1 x ptr] [ptr @__zqctinf], section \"llvm.metadata\"\r\n");
    ctinf.clear();
}
