// Lines of a program's ASM blocks.

#include "backend/x86/inline-asm.h"

#include "backend/x86/data.h"
#include "backend/x86/text.h"
#include "core/env.h"
#include "core/escape.h"
#include "core/text.h"
#include "symbols/linker-name.h"

// "[rbp-8]": the program may write further brackets around it.
static std::string frameplace(const SYMBOLREC *var) {
    std::string text = CORETARGET64BIT() ? "[rbp" : "[ebp";
    if( var->offset >= 0 ) text += '+';
    return text + std::to_string(var->offset) + "]";
}

// Programs that may lie anywhere in 64 bits reach their variables from the instruction.
static bool isrelocatable() {
    return CORETARGET64BIT()
           && (CORETARGETCOFF() || COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_DYNAMIC_LIB || COREOPTIONGET(OPT_PIC));
}

// Only the address is meant, or the line has a register of its own: "mov eax, offset X", "mov eax, X[rbx]"
static bool hasownform(std::string_view before, const ASMITEM *next) {
    if( TXTLOWERCOPY(TXTTRIM(before)).ends_with("offset") ) return true;
    while( next && !next->sym && TXTTRIM(next->text).empty() ) next = next->next;
    return next && !next->sym && TXTTRIM(next->text).starts_with('[');
}

static std::string variable(SYMBOLREC *var, std::string_view before, const ASMITEM *next) {
    if( (var->attrib & ATTR_DYNAMIC) && var->var.desc ) var = var->var.desc;
    if( X86ISINFRAME(var) ) return frameplace(var);
    return X86QUOTEDNAME(SYMBEMITNAME(var)) + (isrelocatable() && !hasownform(before, next) ? "[rip]" : "");
}

std::string X86ASMTEXT(const ASMITEM *items) {
    std::string text;
    for( const ASMITEM *item = items; item; item = item->next ) {
        if( !item->sym ) text += item->text;
        else if( item->sym->kind == SYMB_VAR ) text += variable(item->sym, text, item->next);
        else text += X86QUOTEDNAME(SYMBEMITNAME(item->sym));
    }
    return text;
}

// # 12 "prog.bas"
// mov eax, 5
void X86ASMLINE(std::string_view text, int line, std::string_view file) {
    X86INTELLINE(text, "# " + std::to_string(line) + " \"" + TXTESCAPEOUT(file) + "\"");
}
