// Sections of the object file, and the lists that stand in sections of their own.

#include "backend/x86/sections.h"

#include <cstdio>
#include <string>

#include "backend/x86/data.h"
#include "backend/x86/text.h"
#include "core/env.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"

// Linkers sort the lists of one kind by their names. On Windows the list of constructors runs from its end.
static std::string prioritysuffix(int priority) {
    constexpr int LAST = 65535;
    // Priority 0 keeps the plain section name, so such entries go to the list without a number.
    if( priority == 0 ) return "";
    char text[16];
    // Names sort as text, so the zeros in front matter: priority 100 gives ".00100" on ELF and
    // 65535 - 100 = ".65435" elsewhere.
    snprintf(text, sizeof text, ".%05d", CORETARGETELF() ? priority : LAST - priority);
    return text;
}

// Mach-O sections get no priority in their names, so the caller's priority has no effect there.
static std::string macholine(X86SECTIONKIND kind) {
    switch( kind ) {
    case X86SECTION_CODE:      return ".text";
    case X86SECTION_DATA:      return ".data";
    case X86SECTION_BSS:       return ".bss";
    case X86SECTION_CONSTANTS: return ".const";
    case X86SECTION_CTORS:     return ".constructor";
    case X86SECTION_DTORS:     return ".destructor";
    case X86SECTION_EXPORTS:   return ".drectve";
    case X86SECTION_CTINF:     return ".section __DATA,zqctinf";
    }
    return "";
}

// The result is the whole directive. X86SECTION compares it with the current one as text, so one
// kind with two priorities counts as two sections.
static std::string sectionline(X86SECTIONKIND kind, int priority) {
    if( CORETARGETMACHO() ) return macholine(kind);
    const bool iself = CORETARGETELF();
    switch( kind ) {
    case X86SECTION_CODE:      return ".text";
    case X86SECTION_DATA:      return ".data";
    case X86SECTION_BSS:       return ".bss";
    case X86SECTION_CONSTANTS: return iself ? ".section .rodata" : ".section .rdata,\"dr\"";
    case X86SECTION_CTORS:
        if( iself ) return ".section .init_array" + prioritysuffix(priority) + ",\"aw\",@init_array";
        return ".section .ctors" + prioritysuffix(priority) + ",\"w\"";
    case X86SECTION_DTORS:
        if( iself ) return ".section .fini_array" + prioritysuffix(priority) + ",\"aw\",@fini_array";
        return ".section .dtors" + prioritysuffix(priority) + ",\"w\"";
    case X86SECTION_EXPORTS:   return ".section .drectve";
    case X86SECTION_CTINF:     return ".section .zqctinf";
    }
    return "";
}

bool X86SECTION(X86SECTIONKIND kind, int priority) { return X86SECTION(sectionline(kind, priority)); }

// ---- constructors and destructors

static void putentry(X86SECTIONKIND kind, SYMBOLREC *proc) {
    // An entry is a pointer by linker name, so a procedure whose code was not emitted must not get
    // one.
    if( !(proc->stats & STAT_PROCEMITTED) ) return;
    if( env.outputkept )
        X86COMMENT((kind == X86SECTION_CTORS ? "Constructor name/prio=" : "Destructor name/prio=")
                   + std::string(SYMBEMITNAME(proc)) + " / " + std::to_string(SYMBPROCEXTRA(proc)->priority));
    // Aligning once per change of section is enough: the entries that follow are one pointer wide
    // each and keep the alignment.
    if( X86SECTION(kind, SYMBPROCEXTRA(proc)->priority) ) X86DATA(".balign", env.pointersize);
    X86DATA(CORETARGET64BIT() ? ".quad" : ".long", SYMBEMITNAME(proc));
}

void X86CONSTRUCTORS() {
    // Entries go out in the order of the lists. Those with equal priority share a section and keep
    // that order in it.
    for( SYMBOLREC *proc : symbproc.globalctors ) putentry(X86SECTION_CTORS, proc);
    for( SYMBOLREC *proc : symbproc.globaldtors ) putentry(X86SECTION_DTORS, proc);
}

// ---- exports

// .ascii " -export:\"FOO\""
void X86EXPORTS() {
    if( !COREOPTIONGET(OPT_EXPORT) || !(env.targetbits & TARGET_EXPORT) ) return;
    SYMBFOREACHGLOBAL({ SYMB_PROC }, [](SYMBOLREC *proc) {
        if( !(proc->attrib & ATTR_EXPORT) || !(proc->stats & STAT_PROCEMITTED) ) return;
        // Asked for at each exported procedure, but it writes a line just for the first. A module
        // without exports so gets no such section.
        X86SECTION(X86SECTION_EXPORTS);
        // The blank in front separates this directive from the one before, as the strings join up
        // in the section. The inner quotes belong to the linker's text and have to be escaped for
        // .ascii.
        X86LINE(".ascii \"" + X86STRINGTEXT(" -export:\"" + std::string(SYMBEXPORTNAME(proc)) + "\"") + "\"");
    });
}

// ---- compile-time information: words, each with a zero behind it

void X86EMITZQCTINFBEGIN(std::string_view) { X86SECTION(X86SECTION_CTINF); }
// The zero is added behind the converted text, so that the assembler reads it as an escape and not
// as two characters of the word.
void X86EMITZQCTINFSTRING(std::string_view word) { X86LINE(".ascii \"" + X86STRINGTEXT(word) + "\\0\""); }
// Nothing to close: the next call of X86SECTION for another kind leaves the section.
void X86EMITZQCTINFEND() {}
