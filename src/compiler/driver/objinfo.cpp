// Compile-time information: its writer, the readers of its containers, and the step that merges it
// into the link.
//
// Objects come from anywhere, so every offset and count in them is doubted: all access goes through
// BYTES, which answers nothing outside the file.

#include "driver/objinfo.h"

#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "core/path.h"
#include "driver/drv.h"
#include "host/host.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <optional>

namespace {
enum OBJINFOITEM {
    OBJINFO_NONE = -1,  // no further item
    OBJINFO_LIB,        // link this library
    OBJINFO_LIBPATH,    // search this folder
    OBJINFO_MT,         // the multithreaded runtime is needed
    OBJINFO_GFX,        // the graphics library is needed
    OBJINFO_LANG,       // the module's dialect
    OBJINFO_ITEMCOUNT
};
}

static constexpr std::string_view words[] = {
    "-l",     // OBJINFO_LIB
    "-p",     // OBJINFO_LIBPATH
    "-mt",    // OBJINFO_MT
    "-gfx",   // OBJINFO_GFX
    "-lang",  // OBJINFO_LANG
};
static_assert(std::size(words) == OBJINFO_ITEMCOUNT);

// ---- writer

// The first word of a module opens the section.
static void writeword(std::string_view text) {
    if( !env.objinfobegun ) {
        env.objinfobegun = true;
        ir.EMITZQCTINFBEGIN(text);
    }
    ir.EMITZQCTINFSTRING(text);
}

void COREOBJINFOWRITE() {
    for( const STRSETENTRY &library : env.libraries.entries ) {
        if( library.data != LIB_ASKED ) continue;
        writeword(words[OBJINFO_LIB]);
        writeword(library.text);
    }
    for( const STRSETENTRY &folder : env.librarypaths.entries ) {
        if( folder.data != LIB_ASKED ) continue;
        writeword(words[OBJINFO_LIBPATH]);
        writeword(folder.text);
    }
    if( COREOPTIONGET(OPT_MULTITHREADED) ) writeword(words[OBJINFO_MT]);
    if( COREOPTIONGET(OPT_GRAPHICS) ) writeword(words[OBJINFO_GFX]);
    if( COREOPTIONGET(OPT_LANG) != LANGID_ZQ ) {
        writeword(words[OBJINFO_LANG]);
        writeword(CORELANGNAME(COREOPTIONGET(OPT_LANG)));
    }
    if( env.objinfobegun ) ir.EMITZQCTINFEND();
}

// ---- containers

namespace {
// A stretch of a loaded file. Numbers are little-endian; one that does not lie inside reads as
// nothing, and so does a part that passes the end.
struct BYTES {
    std::string_view data;

    uint64_t size() const { return data.size(); }

    bool holds(uint64_t offset, uint64_t length) const {
        return offset <= size() && length <= size() - offset;
    }
    uint64_t number(uint64_t offset, unsigned width) const {
        if( !holds(offset, width) ) return 0;
        uint64_t value = 0;
        for( unsigned i = width; i-- > 0; ) value = value << 8 | uint8_t(data[offset + i]);
        return value;
    }
    BYTES part(uint64_t offset, uint64_t length) const {
        return holds(offset, length) ? BYTES{ data.substr(offset, length) } : BYTES{};
    }
    // The text up to its NUL, the end of the bytes, or the limit.
    std::string_view text(uint64_t offset, uint64_t limit) const {
        if( offset >= size() ) return {};
        std::string_view rest = data.substr(offset, limit);
        return rest.substr(0, rest.find('\0'));
    }
};

static constexpr std::string_view SECTION_NAME       = ".zqctinf";
static constexpr std::string_view MACHO_SECTION_NAME = "zqctinf";

// How each kind of object names its processor; 0 where it has no name for it.
struct PROCESSORROW {
    unsigned coff, elf, macho;
};
}
static constexpr PROCESSORROW processors[] = {
    //  COFF  ELF      Mach-O
    { 0x014C,   3, 0x00000007 },  // FAMILY_X86
    { 0x8664,  62, 0x01000007 },  // FAMILY_X86_64
    {      0,  40, 0x0000000C },  // FAMILY_ARM
    {      0, 183, 0x0100000C },  // FAMILY_AARCH64
    {      0,  20,          0 },  // FAMILY_POWERPC
    {      0,  21,          0 },  // FAMILY_POWERPC64
    {      0,  21,          0 },  // FAMILY_POWERPC64LE
    {      0,   0,          0 },  // FAMILY_ASMJS
};
static_assert(std::size(processors) == FAMILY_COUNT);

static const PROCESSORROW &processor() {
    return processors[CORECPUFAMILY()];
}

static BYTES findcoff(BYTES object) {
    constexpr unsigned HEADER_SIZE = 20, SECTION_SIZE = 40, NAME_SIZE = 8;

    uint64_t sections = object.number(2, 2);
    if( !processor().coff || object.number(0, 2) != processor().coff || object.number(16, 2) != 0 ) return {};
    if( !object.holds(HEADER_SIZE, sections * SECTION_SIZE) ) return {};

    for( uint64_t i = 0; i < sections; i++ ) {
        uint64_t header = HEADER_SIZE + i * SECTION_SIZE;
        if( object.part(header, NAME_SIZE).data == SECTION_NAME )
            return object.part(object.number(header + 20, 4), object.number(header + 16, 4));
    }
    return {};
}

namespace {
// Where the two widths of ELF keep the same fields.
struct ELFLAYOUT {
    uint8_t classid;
    uint8_t headersize;
    uint8_t tableoffset;                     // header: offset of the section header table
    uint8_t sizefield, entrysizefield, countfield, namesfield;
    uint8_t entrysize;
    uint8_t wordsize;                        // width of offsets and sizes
    uint8_t dataoffset, datasize;            // section header
};
}

static constexpr ELFLAYOUT elf32 = { 1, 52, 32, 40, 46, 48, 50, 40, 4, 16, 20 };
static constexpr ELFLAYOUT elf64 = { 2, 64, 40, 52, 58, 60, 62, 64, 8, 24, 32 };

static BYTES findelf(BYTES object) {
    const ELFLAYOUT &elf = CORETARGET64BIT() ? elf64 : elf32;
    constexpr unsigned MAX_NAME = 32, TYPE_RELOCATABLE = 1, OSABI_FREEBSD = 9;

    const char order   = CORETARGETBIGENDIAN() ? 2 : 1;
    const char osabi   = COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_FREEBSD ? OSABI_FREEBSD : 0;
    const char magic[] = { 0x7F, 'E', 'L', 'F', char(elf.classid), order, 1, osabi, 0, 0, 0, 0, 0, 0, 0, 0 };
    if( object.part(0, sizeof magic).data != std::string_view(magic, sizeof magic) ) return {};

    uint64_t table = object.number(elf.tableoffset, elf.wordsize);
    uint64_t count = object.number(elf.countfield, 2);
    uint64_t names = object.number(elf.namesfield, 2);
    if( !object.holds(0, elf.headersize) || object.number(16, 2) != TYPE_RELOCATABLE ||
        object.number(18, 2) != processor().elf || object.number(elf.sizefield, 2) != elf.headersize ||
        object.number(elf.entrysizefield, 2) != elf.entrysize || names >= count ||
        !object.holds(table, count * elf.entrysize) )
        return {};

    // The data of section i, when it lies within the object.
    auto section = [&](uint64_t i) -> std::optional<BYTES> {
        uint64_t header = table + i * elf.entrysize;
        uint64_t offset = object.number(header + elf.dataoffset, elf.wordsize);
        uint64_t size   = object.number(header + elf.datasize, elf.wordsize);
        if( !object.holds(offset, size) ) return {};
        return object.part(offset, size);
    };
    if( !section(names) ) return {};
    uint64_t nametable = object.number(table + names * elf.entrysize + elf.dataoffset, elf.wordsize);

    for( uint64_t i = 1; i < count; i++ ) {
        auto     data = section(i);
        uint64_t name = object.number(table + i * elf.entrysize, 4);
        if( data && object.text(nametable + name, MAX_NAME) == SECTION_NAME ) return *data;
    }
    return {};
}

namespace {
// Where the two kinds of Mach-O segments keep the same fields.
struct SEGMENTLAYOUT {
    uint8_t kind;
    uint8_t countfield;
    uint8_t firstsection;
    uint8_t sectionsize;
    uint8_t datasize, datasizewidth;
    uint8_t dataoffset;
};
}

static constexpr SEGMENTLAYOUT segments[] = {
    {  1, 48, 56, 68, 36, 4, 40 },
    { 25, 64, 72, 80, 40, 8, 48 },
};

// False when the object is damaged.
static bool searchsegment(BYTES object, uint64_t command, const SEGMENTLAYOUT &segment, BYTES &found) {
    constexpr unsigned NAME_SIZE = 16;
    uint64_t sections = object.number(command + segment.countfield, 4);
    for( uint64_t i = 0; i < sections; i++ ) {
        uint64_t section = command + segment.firstsection + i * segment.sectionsize;
        if( !object.holds(section, segment.sectionsize) ) return false;
        if( object.text(section, NAME_SIZE) != MACHO_SECTION_NAME ) continue;
        uint64_t size   = object.number(section + segment.datasize, segment.datasizewidth);
        uint64_t offset = object.number(section + segment.dataoffset, 4);
        if( !object.holds(offset, size) ) return false;
        found = object.part(offset, size);
        return true;
    }
    return true;
}

static BYTES findmacho(BYTES object) {
    constexpr unsigned HEADER_SIZE = 28, MAGIC_32 = 0xFEEDFACE, MAGIC_64 = 0xFEEDFACF,
                       TYPE_OBJECT = 1, COMMAND_SIZE = 8;

    uint64_t magic = object.number(0, 4), cpu = object.number(4, 4);
    if( !object.holds(0, HEADER_SIZE) || (magic != MAGIC_32 && magic != MAGIC_64) ) return {};
    if( processor().macho && cpu != processor().macho ) return {};
    if( object.number(12, 4) != TYPE_OBJECT ) return {};

    BYTES    found;
    uint64_t commands = object.number(16, 4);
    uint64_t command  = magic == MAGIC_64 ? HEADER_SIZE + 4 : HEADER_SIZE;
    for( uint64_t n = 0; n < commands && object.holds(command, COMMAND_SIZE); n++ ) {
        for( const SEGMENTLAYOUT &segment : segments )
            if( object.number(command, 4) == segment.kind && !searchsegment(object, command, segment, found) )
                return found;
        uint64_t size = object.number(command + 4, 4);
        if( size < COMMAND_SIZE ) break;  // it would be the same command for ever
        command += size;
    }
    return found;
}

static constexpr std::string_view ARCHIVE_MAGIC = "!<arch>\n";

// A field of an archive header without its trailing blanks.
static std::string_view headerfield(BYTES header, unsigned offset, unsigned width) {
    std::string_view text = header.part(offset, width).data;
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

static uint64_t membersize(BYTES header, uint64_t limit) {
    std::string_view text  = headerfield(header, 48, 10);
    double           value = 0;
    if( std::from_chars(text.data(), text.data() + text.size(), value).ec != std::errc() ) return 0;
    if( !(value > 0) || !std::isfinite(value) ) return 0;
    value = std::nearbyint(value);
    return value >= double(limit) ? limit : uint64_t(value);
}

// The member that holds the information is the first one after the archiver's own.
static BYTES findmember(BYTES archive) {
    constexpr unsigned HEADER_SIZE = 60, NAME_SIZE = 16;

    uint64_t at = ARCHIVE_MAGIC.size();
    while( archive.holds(at, HEADER_SIZE) ) {
        BYTES header = archive.part(at, HEADER_SIZE);
        at += HEADER_SIZE;
        uint64_t         size = membersize(header, archive.size() - at);
        std::string_view name = headerfield(header, 0, NAME_SIZE);
        if( name.ends_with('/') && name.substr(0, name.size() - 1) == OBJINFO_MEMBER ) name.remove_suffix(1);
        if( name == OBJINFO_MEMBER ) return archive.part(at, size);
        if( name != "/" && name != "//" && name != "__.SYMDEF" ) return {};
        at += size + (size & 1);
    }
    return {};
}

// ---- reader

// Two forms of the payload exist. The plain one is a row of words. The other one, which only other
// producers write, begins with SECTIONED_MARK and groups its texts in numbered sections.
static constexpr char SECTIONED_MARK = 16;

namespace {
enum PAYLOADSECTION { SECTION_NONE = -1, SECTION_END, SECTION_LIBS, SECTION_LIBPATHS, SECTION_OPTIONS };

struct OBJINFOREADER {
    std::string filename;
    std::string file;       // the payload lies in it
    BYTES       payload;
    uint64_t    position  = 0;
    bool        sectioned = false;
    int         section   = SECTION_NONE;
};
}
static OBJINFOREADER reader;

static const std::string &OBJINFOFILENAME() {
    return reader.filename;
}

static void OBJINFORELEASE() {
    reader = {};
}

static void begin(std::string_view file) {
    OBJINFORELEASE();
    reader.filename = file;
    std::ifstream input(reader.filename, std::ios::binary | std::ios::ate);
    if( !HOSTISREADABLE(reader.filename) || !input ) return;
    reader.file.resize(size_t(input.tellg()));
    input.seekg(0);
    if( !input.read(reader.file.data(), std::streamsize(reader.file.size())) ) reader.file.clear();
}

static void findsection(BYTES object) {
    if( CORETARGETCOFF() ) reader.payload = findcoff(object);
    else if( CORETARGETELF() ) reader.payload = findelf(object);
    else if( CORETARGETMACHO() ) reader.payload = findmacho(object);

    reader.sectioned = reader.payload.data.starts_with(SECTIONED_MARK);
    reader.position  = reader.sectioned ? 1 : 0;
}

// An object or an archive
static void OBJINFOREADFILE(std::string_view file) {
    begin(file);
    const BYTES bytes{ reader.file };
    findsection(bytes.data.starts_with(ARCHIVE_MAGIC) ? findmember(bytes) : bytes);
}

// Makes a file the one whose items OBJINFONEXTWORD answers.
static void OBJINFOREADLIBBYNAME(std::string_view library, const STRSETTB &folders) {
    OBJINFORELEASE();
    for( const STRSETENTRY &folder : folders.entries ) {
        const std::string file = folder.text + HOSTSEPARATOR + "lib" + std::string(library) + ".a";
        if( PATHISREADABLE(file) ) return OBJINFOREADFILE(file);
    }
}

// The bytes up to the next NUL. What no NUL ends is damaged, and reads as an empty word.
static std::string nextword() {
    const std::string_view data = reader.payload.data;
    const size_t           end  = data.find('\0', reader.position);
    if( end == data.npos ) {
        reader.position = data.size();
        return {};
    }
    std::string word(data.substr(reader.position, end - reader.position));
    reader.position = end + 1;
    return word;
}

static OBJINFOITEM nextplain(std::string &argument) {
    const std::string word = nextword();
    for( int item = 0; item < OBJINFO_ITEMCOUNT; item++ ) {
        if( word != words[item] ) continue;
        if( item == OBJINFO_LIB || item == OBJINFO_LIBPATH || item == OBJINFO_LANG ) argument = nextword();
        return OBJINFOITEM(item);
    }
    reader.position = reader.payload.size();
    return OBJINFO_NONE;
}

static OBJINFOITEM nextsectioned(std::string &argument) {
    const std::string_view data = reader.payload.data;
    while( reader.position < data.size() ) {
        if( reader.section == SECTION_NONE ) {
            reader.section = uint8_t(data[reader.position++]);
            if( reader.section == SECTION_END || reader.section > SECTION_OPTIONS ) break;
            continue;
        }
        if( data[reader.position++] == '\0' ) {
            reader.section = SECTION_NONE;
            continue;
        }
        std::string text = nextword();
        if( reader.section == SECTION_LIBS || reader.section == SECTION_LIBPATHS ) {
            argument = text;
            return reader.section == SECTION_LIBS ? OBJINFO_LIB : OBJINFO_LIBPATH;
        }
        if( text == words[OBJINFO_MT] ) return OBJINFO_MT;
        if( text == words[OBJINFO_LANG] ) {
            argument = nextword();
            if( !argument.empty() ) return OBJINFO_LANG;
        }
    }
    reader.position = data.size();
    return OBJINFO_NONE;
}

// The next item; its library, folder or dialect goes into the argument.
static OBJINFOITEM OBJINFONEXTWORD(std::string &argument) {
    argument.clear();
    if( reader.position >= reader.payload.size() ) return OBJINFO_NONE;
    return reader.sectioned ? nextsectioned(argument) : nextplain(argument);
}

// ---- driver

static void collectlang(std::string_view name) {
    const int lang = std::max<int>(CORELANGFROMNAME(name), LANGID_ZQ);
    if( lang == drv.lang ) return;
    ERRWARNLINE(WARN_MIXED_LANGUAGE, OBJINFOFILENAME(), ERRLINE_NONE);
    drv.lang = lang;
    COREOPTIONSET(OPT_LANG, lang);
}

static void collect() {
    std::string argument;
    for( ;; ) {
        switch( OBJINFONEXTWORD(argument) ) {
        case OBJINFO_LIB:
            HASHSTRSETADD(drv.finallibraries, argument, LIB_ASKED);
            break;
        case OBJINFO_LIBPATH:
            HASHSTRSETADD(drv.finallibrarypaths, argument, LIB_ASKED);
            break;
        case OBJINFO_MT:
            if( !drv.mtseen ) ERRWARNLINE(WARN_MIXED_MULTITHREADING, OBJINFOFILENAME(), ERRLINE_NONE);
            drv.mtseen = true;
            COREOPTIONSET(OPT_MULTITHREADED, true);
            break;
        case OBJINFO_GFX:
            COREOPTIONSET(OPT_GRAPHICS, true);
            break;
        case OBJINFO_LANG:
            collectlang(argument);
            break;
        default:
            OBJINFORELEASE();
            return;
        }
    }
}

void DRVOBJINFOREADALL() {
    for( const std::string &object : drv.objects ) {
        OBJINFOREADFILE(object);
        collect();
    }
    for( const std::string &library : drv.libraryfiles ) {
        OBJINFOREADFILE(library);
        collect();
    }
    // Last, because any file may add to them. What these ask for joins the end, and is read in its turn.
    for( const STRSETENTRY &library : drv.finallibraries.entries ) {
        if( library.data != LIB_ASKED ) continue;
        OBJINFOREADLIBBYNAME(library.text, drv.finallibrarypaths);
        collect();
    }
}
