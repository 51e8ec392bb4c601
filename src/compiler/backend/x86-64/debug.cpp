// Debug information: line directives for the debuggers of today, and tables of stabs records in sections of
// their own.
//
// A record has 16 bytes: where its text stands in the table of texts, its type, a description, and a value that
// the assembler resolves. Both tables are kept until the module ends.

#include "backend/x86-64/x64.h"

#include <cstdio>
#include <string>
#include <unordered_map>
#include <vector>

#include "backend/x86/data.h"
#include "backend/x86/debug-types.h"
#include "backend/x86/sections.h"
#include "core/env.h"
#include "core/path.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"

enum : unsigned { RECORD_HEADER = 0, RECORD_PRODUCER = 255 };

static constexpr std::string_view PRODUCER = "Zephyrine 1.20.0";  // readers know the tables by it

namespace {
struct STABRECORD {
    uint64_t    head;
    std::string value;
};

struct X64DEBUG {
    std::vector<STABRECORD>                        records;
    std::vector<std::string>                       texts;
    uint32_t                                       textsize = 1;  // of all: a zero stands in front of them
    std::unordered_map<std::string, uint32_t>      sourcetexts;   // where texts stand that several records share
    std::unordered_map<std::string_view, unsigned> files;         // their numbers in line directives
    std::string_view                               file;          // of the line before
    SYMBOLREC                                     *proc;
};
}
static X64DEBUG debug;

static bool isactive() { return COREOPTIONGET(OPT_DEBUG_INFO) != 0; }
static std::string quoted(std::string_view text) { return "\"" + X86STRINGTEXT(text) + "\""; }

// ---- the tables

static uint32_t addtext(std::string_view text) {
    const uint32_t offset = debug.textsize;
    debug.texts.emplace_back(text);
    debug.textsize += uint32_t(text.size()) + 1;
    return offset;
}

static uint32_t textoffset(unsigned type, std::string_view text) {
    if( text.empty() ) return 0;
    if( type != STAB_SOURCE && type != STAB_INCLUDED ) return addtext(text);
    const auto [entry, isnew] = debug.sourcetexts.try_emplace(std::string(text), 0);
    if( isnew ) entry->second = addtext(text);
    return entry->second;
}

static void addrecord(unsigned type, std::string_view text, int description, std::string_view value) {
    const uint64_t head = textoffset(type, text) | uint64_t(type) << 32 | uint64_t(uint16_t(description)) << 48;
    debug.records.push_back({ head, std::string(value) });
}

static void addstab(STABTYPE type, std::string_view text, int description, std::string_view value) {
    addrecord(type, text, description, value);
}

// # 68 12 0: type, description, place of the text
static std::string explanation(uint64_t head) {
    return " # " + std::to_string(head >> 32 & 0xffff) + " " + std::to_string(int16_t(head >> 48)) + " "
           + std::to_string(int32_t(head));
}

// The records hold addresses, which whoever loads a dynamic library has to write.
static void opentable(const std::string &name) {
    X86SECTION(".section " + name + (!CORETARGETELF() ? ",\"dr\"" : x64.isshared ? ",\"aw\"" : ",\"a\""));
}

static void puttables() {
    opentable(".dbgdat");
    for( const STABRECORD &record : debug.records ) {
        char head[80];
        snprintf(head, sizeof head, ".quad 0x%llX", static_cast<unsigned long long>(record.head));
        X86LINE(env.outputkept ? head + explanation(record.head) : head);
        X86EXPRESSION(".quad ", record.value);
    }
    opentable(".dbgstr");
    X86DATA(".byte", 0);
    for( const std::string &text : debug.texts ) X86LINE(".ascii \"" + X86STRINGTEXT(text) + "\\0\"");
}

// ---- places in the source

static std::string filenumber(std::string_view path) {
    return std::to_string(debug.files.try_emplace(path, unsigned(debug.files.size()) + 1).first->second);
}

// .file 1 "prog.bas"
static void announcefile(std::string_view path) { X86LINE(".file " + filenumber(path) + " " + quoted(path)); }

// .loc 1 12
static void putline(std::string_view path, int line) {
    X86LINE(".loc " + filenumber(path) + " " + std::to_string(line));
}

static void enterfile(std::string_view path) {
    if( path == debug.file ) return;
    debug.file = path;
    addrecord(STAB_INCLUDED, path, 0, "0");
}

// .L_0005-F
static std::string distance(const std::string &label) { return label + "-" + X86QUOTEDNAME(SYMBEMITNAME(debug.proc)); }

// ---- the module

void X64DEBUGBEGIN() {
    debug = {};
    if( !isactive() ) return;
    const std::string &path = env.file.path;
    X86LINE(".file " + quoted(path));
    X86SECTION(X86SECTION_CODE);
    const std::string start = X86PLACE();
    addrecord(RECORD_HEADER, "DUMMY", 0, "0");
    addrecord(RECORD_PRODUCER, PRODUCER, 0, "0");
    if( !PATHISROOTED(path) ) addrecord(STAB_SOURCE, PATHHOSTFORM(PATHWORKDIR() + "/"), 0, start);
    addrecord(STAB_SOURCE, path, 0, start);
    X86DEBUGBEGIN(addstab);
}

void X64DEBUGEND() {
    if( isactive() ) {
        X86SECTION(X86SECTION_CODE);
        addrecord(STAB_SOURCE, "", 0, X86PLACE());
        puttables();
    }
    X86DEBUGEND();
    debug = {};
}

// ---- procedures

void X64DEBUGPROCBEGIN(SYMBOLREC *proc) {
    debug.proc = proc;
    if( !isactive() ) return;
    PROCEXTREC *ext = SYMBPROCEXTRA(proc);
    enterfile(ext->sourcefile);
    std::string_view name = SYMBDEBUGINFONAME(proc);
    if( proc->stats & STAT_MAINPROC ) {
        name = proc->alias;
        ext->firstline = 1;
        addrecord(STAB_MAIN, name, 1, X86QUOTEDNAME(SYMBEMITNAME(proc)));
    }
    X86DEBUGPROC(proc, name);
    addrecord(STAB_LINE, "", 1, "0");
}

void X64DEBUGPROCLABEL(SYMBOLREC *proc) {
    if( !isactive() ) return;
    announcefile(proc->proc.ext->sourcefile);
    putline(proc->proc.ext->sourcefile, proc->proc.ext->firstline);
}

void X64DEBUGPROCEND(SYMBOLREC *) {
    if( !isactive() ) return;
    const std::string end = distance(X86PLACE());
    addrecord(STAB_BLOCKEND, "", 0, end);
    addrecord(STAB_PROC, "", 0, end);
}

void X64DEBUGLINE() {
    if( !isactive() ) return;
    X86BEFORECODE([] {
        if( x64.file != debug.file ) {
            enterfile(x64.file);
            announcefile(x64.file);
        }
        putline(x64.file, x64.line);
        addrecord(STAB_LINE, "", X86STABLINE(x64.line), distance(X86PLACE()));
    });
}
