// Debug information in the stabs format, as directives of the assembler: procedures with their variables, which
// belong to blocks, and the places of lines in the code.
//
// Lines and blocks are told by their distance from the procedure's start.

#include "backend/x86-32/emit.h"

#include <string>
#include <utility>
#include <vector>

#include "backend/x86/data.h"
#include "backend/x86/debug-types.h"
#include "backend/x86/sections.h"
#include "core/env.h"
#include "core/path.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"

namespace {
// A block of the open procedure; those inside follow, up to `last`
struct DEBUGBLOCK {
    SYMBOLREC  *scope;
    std::string begin, end;
    // One past the index of the last block inside, known when the block closes. If block 0 holds
    // blocks 1 and 2, its `last` is 3 and that of block 1 is 2.
    size_t      last;
};
}

static struct {
    std::string_view        file;          // of the last record
    std::string_view        fileatstart;   // of the procedure
    std::string             procname;
    std::vector<DEBUGBLOCK> blocks;
    // Indices of the blocks not yet closed, innermost at the back. Pointers would not do, because
    // `blocks` may move its elements when it grows.
    std::vector<size_t>     openblocks;
} debug;

static bool isactive() { return COREOPTIONGET(OPT_DEBUG_INFO) != 0; }

// .stabs "X:1",128,0,0,-8
static void putstab(STABTYPE type, std::string_view text, int description, std::string_view value) {
    std::string line = ".stabs \"" + X86STRINGTEXT(text) + "\",";
    line.append(std::to_string(type)).append(",0,").append(std::to_string(description)).append(",");
    X86EXPRESSION(line, value);
}

// .stabn 68,0,12,.L_0005-F
static void putplace(STABTYPE type, int description, const std::string &label) {
    const std::string directive = ".stabn " + std::to_string(type) + ",0," + std::to_string(description) + ",";
    // The assembler does the subtraction. The first line of a procedure has the procedure's own
    // name as its label and so gets distance 0.
    X86EXPRESSION(directive, label + "-" + debug.procname);
}

static void putfile(STABTYPE type, std::string_view path) { putstab(type, path, 0, X86PLACE()); }

// ---- the module

void EMITDEBUGBEGIN() {
    debug = {};
    if( !isactive() ) return;
    const std::string &path = env.file.path;
    X86LINE(".file \"" + X86STRINGTEXT(path) + "\"");
    X86SECTION(X86SECTION_CODE);
    if( !PATHISROOTED(path) ) putfile(STAB_SOURCE, PATHHOSTFORM(PATHWORKDIR() + "/"));
    putfile(STAB_SOURCE, path);
    X86DEBUGBEGIN(putstab);
}

void EMITDEBUGEND() {
    if( isactive() ) {
        X86SECTION(X86SECTION_CODE);
        putfile(STAB_SOURCE, "");
    }
    X86DEBUGEND();
    debug = {};
}

// ---- lines

static void putline(int line, const std::string &label) {
    // A line number of 0 or below means that no place is known, and no record is written.
    if( line > 0 ) putplace(STAB_LINE, X86STABLINE(line), label);
}

void HLINEINI(const EMITNODE &node) {
    emit.line = int(node.number);
    // A node without a file name stays in the file of the node before it.
    if( !node.text.empty() ) emit.file = node.text;
    if( !isactive() ) return;
    // The function captures nothing: it reads the line and the file from `emit` when it is called,
    // and takes the place at that moment.
    X86BEFORECODE([] {
        // A change of file has to be told before the line that counts in it.
        if( emit.file != debug.file ) putfile(STAB_INCLUDED, debug.file = emit.file);
        putline(emit.line, X86PLACE());
    });
}

void HLINEEND(const EMITNODE &) { X86BEFORECODE(nullptr); }

// ---- blocks

void HSCOPEINI(const EMITNODE &node) {
    if( !isactive() ) return;
    debug.openblocks.push_back(debug.blocks.size());
    debug.blocks.push_back({ node.sym, X86PLACE(), {}, 0 });
}

void HSCOPEEND(const EMITNODE &) {
    // An end without an open block is passed over.
    if( !isactive() || debug.openblocks.empty() ) return;
    DEBUGBLOCK &block = debug.blocks[debug.openblocks.back()];
    block.end = X86PLACE();
    // Blocks opened since were appended behind this one, so the present size is where its
    // descendants stop.
    block.last = debug.blocks.size();
    debug.openblocks.pop_back();
}

static void describevars(const SYMBOLTB &symtb) {
    for( SYMBOLREC *sym = symtb.head; sym; sym = sym->next ) {
        if( sym->kind != SYMB_VAR || (sym->stats & STAT_IMPLICIT) ) continue;
        // Parameters are left out here because EMITDEBUGPROCHEAD describes them.
        if( sym->attrib & (ATTR_DYNAMIC | ATTR_TEMP | ATTR_PARAMVAR | ATTR_FUNCRESULT) ) continue;
        if( sym->attrib & ATTR_STATIC ) X86DEBUGSTATICVAR(sym, sym->var.initree != nullptr);
        else if( X86ISINFRAME(sym) ) X86DEBUGFRAMEVAR(sym);
    }
}

// Blocks from `first` on, each behind its variables
static void describeblocks(size_t first, size_t last) {
    while( first < last ) {
        const DEBUGBLOCK &block = debug.blocks[first];
        describevars(block.scope->block.symtb);
        putplace(STAB_BLOCKBEGIN, 0, block.begin);
        // The recursion takes the blocks inside, then the loop goes on at `last` with the next
        // sibling. With 1 and 2 inside 0, the order is begin 0, begin 1, end 1, begin 2, end 2,
        // end 0.
        describeblocks(first + 1, block.last);
        putplace(STAB_BLOCKEND, 0, block.end);
        first = block.last;
    }
}

// ---- procedures

void EMITDEBUGPROCSTART(SYMBOLREC *proc) {
    if( !isactive() ) return;
    debug.procname = X86QUOTEDNAME(SYMBEMITNAME(proc));
    // The new procedure's file counts as current from here on, so its lines cause no file record
    // of their own. The former one is kept for EMITDEBUGPROCHEAD, which writes the record if the
    // two differ.
    debug.fileatstart = std::exchange(debug.file, SYMBPROCEXTRA(proc)->sourcefile);
    debug.blocks.clear();
    debug.openblocks.clear();
    X86BEFORECODE(nullptr);
}

void EMITDEBUGPROCHEAD(SYMBOLREC *proc) {
    if( !isactive() ) return;
    PROCEXTREC *ext = SYMBPROCEXTRA(proc);
    if( ext->sourcefile != debug.fileatstart ) putfile(STAB_INCLUDED, ext->sourcefile);
    std::string_view name = SYMBDEBUGINFONAME(proc);
    if( proc->stats & STAT_MAINPROC ) {
        name = proc->alias;
        // This is stored in the procedure's record, and the line record at the end of this
        // function reads it from there.
        ext->firstline = 1;
        putstab(STAB_MAIN, name, 1, debug.procname);
    }
    X86DEBUGPROC(proc, name);
    for( const SYMBOLREC *sym = ext->symtb.head; sym; sym = sym->next )
        if( sym->kind == SYMB_VAR && (sym->attrib & ATTR_PARAMVAR) ) X86DEBUGPARAM(sym);
    putline(ext->firstline, debug.procname);
}

void EMITDEBUGPROCEND(SYMBOLREC *proc, SYMBOLREC *exit) {
    if( !isactive() ) return;
    const PROCEXTREC *ext = SYMBPROCEXTRA(proc);
    if( exit ) putline(ext->lastline, std::string(SYMBEMITNAME(exit)));
    // Variables come before the block that they belong to, as in describeblocks. The procedure
    // itself is the outermost block, from distance 0 to its end.
    describevars(ext->symtb);
    putplace(STAB_BLOCKBEGIN, 0, debug.procname);
    describeblocks(0, debug.blocks.size());
    // One label serves both records, so the end of the outer block and the length of the procedure
    // agree.
    const std::string end = X86PLACE();
    putplace(STAB_BLOCKEND, 0, end);
    putstab(STAB_PROC, "", 0, end + "-" + debug.procname);
}
