// Inline assembly: lines of a program's ASM blocks as __asm__ statements.

#include "backend/c/cgen.h"

#include <algorithm>

#include "backend/x86/text.h"
#include "core/env.h"
#include "core/escape.h"
#include "symbols/linker-name.h"

static bool isattsyntax() { return COREOPTIONGET(OPT_ASM_SYNTAX) == ASMSYNTAX_ATT; }

static std::string clobbers() {
    std::string text = " : \"cc\", \"memory\"";
    for( const std::string &name : IRASMCLOBBERS() ) text.append(", \"").append(name).append("\"");
    return text;
}

// gcc writes "QWORD PTR X[rip]" for an operand of 8 bytes: right for a number, but fields and elements have sizes of
// their own, which the instruction tells, and behind "offset" only the name is an address.
static std::string_view operandform(const SYMBOLREC *var, std::string_view before) {
    if( !CORETARGETX86() ) return "";
    return IRASMWANTSADDRESS(before) ? "P" : IRASMSIZE(var) ? "" : "X";
}

// For Windows gcc looks up the address of what another module may define, and there is no register left for that: the
// line names it itself.
static bool isoperand(const SYMBOLREC *sym) {
    if( sym->kind != SYMB_VAR ) return false;
    const bool islookedup = CORETARGETCOFF() && CORECPUFAMILY() == FAMILY_X86_64;
    return !islookedup || !(sym->attrib & (ATTR_COMMON | ATTR_EXTERN));
}

// DWORD PTR X$[rip]
static std::string nameofshared(SYMBOLREC *var, std::string_view before) {
    const std::string name = CGENASMNAME(var, true);
    return IRASMWANTSADDRESS(before) ? name : std::string(X86WIDTHNAME(IRASMSIZE(var))) + name + "[rip]";
}

// The line of the source that the assembler's messages name. gcc writes the file's name into a comment as it is, but
// escapes it for debuggers. Where both read it, only a name that would end the comment is written for the assembler.
static void markline() {
    const bool isforassembler = !COREOPTIONGET(OPT_DEBUG_INFO) || cgen.linefile.find('"') != cgen.linefile.npos;
    if( CGENINBODY() && isforassembler ) CGENMARKLINE(TXTESCAPEOUT(cgen.linefile));
    else CGENMARKLINE();
}

namespace {
// One line of assembly inside a body: its variables are operands, its labels jump targets
struct ASMOPERANDS {
    std::string                    operands, labels;
    std::vector<const SYMBOLREC *> seenlabels;
    int                            variables = 0;  // in the whole line: labels are numbered behind them
    int                            next = 0;
    bool                           isgoto = false;

    void add(std::string &code, SYMBOLREC *sym) {
        if( isoperand(sym) ) {
            const std::string_view form = operandform(sym, code);
            code.append("%").append(form).append(std::to_string(next++));
            if( !operands.empty() ) operands += ", ";
            operands.append(isgoto ? "\"m\" (" : "\"+m\" (").append(CGENVARNAME(sym)).append(")");
        } else if( sym->kind == SYMB_LABEL ) {
            auto seen = std::find(seenlabels.begin(), seenlabels.end(), sym);
            code.append("%l").append(std::to_string(variables + (seen - seenlabels.begin())));
            if( seen != seenlabels.end() ) return;
            seenlabels.push_back(sym);
            if( !labels.empty() ) labels += ", ";
            labels += SYMBEMITNAME(sym);
        } else if( sym->kind == SYMB_VAR ) {
            code += nameofshared(sym, code);
        } else {
            CGENKEEPFORASM(sym);
            code += CGENASMNAME(sym, true);
        }
    }
};
}

// gcc reads these characters of a template as its own.
static void appendescaped(std::string &code, std::string_view text) {
    for( const char c : text ) {
        if( c == '%' || (CORETARGETX86() && (c == '{' || c == '|' || c == '}')) ) code += '%';
        code += c;
    }
}

static std::string asmcode(const ASMITEM *items, ASMOPERANDS &operands) {
    std::string code;
    for( const ASMITEM *item = items; item; item = item->next ) {
        if( isattsyntax() ) {
            code += item->sym ? SYMBEMITNAME(item->sym) : item->text;
        } else if( CGENINBODY() ) {
            if( item->sym ) operands.add(code, item->sym);
            else appendescaped(code, item->text);
        } else if( item->sym ) {
            CGENKEEPFORASM(item->sym);
            code += CGENASMNAME(item->sym, true);
        } else {
            code += item->text;
        }
    }
    return code;
}

// __asm__ __volatile__( "mov eax, %0" : "+m" (X$1) :  : "cc", "memory", "rax", ... );
void CGENEMITASMLINE(const ASMITEM *items) {
    const bool  isbody = CGENINBODY();
    ASMOPERANDS operands;
    for( const ASMITEM *item = items; item; item = item->next ) {
        if( !item->sym ) continue;
        if( isoperand(item->sym) ) operands.variables++;
        if( item->sym->kind == SYMB_LABEL ) operands.isgoto = true;
    }
    irinlineasm = true;

    std::string code = asmcode(items, operands);
    // Outside functions gcc does not tell the assembler whose line this is, and for Windows and other processors not in
    // a way that it knows.
    if( (!isbody || CORETARGETCOFF() || !CORETARGETX86()) && !isattsyntax() ) {
        const std::string place = "\n# " + std::to_string(cgen.curline) + " \"" + cgen.linefile + "\"\n";
        std::string       marked;
        if( isbody ) appendescaped(marked, place);
        else marked = place;
        code = marked + code;
    }
    std::string text = "__asm__";
    if( isbody ) text += " __volatile__";
    if( operands.isgoto ) text += " goto";
    // With AT&T syntax the program writes template and operands itself.
    text += "( " + (isattsyntax() ? code : CGENSTRLITERAL(code));
    if( isbody && !isattsyntax() ) {
        text += operands.isgoto ? " :  : " + operands.operands : " : " + operands.operands + " : ";
        text += clobbers();
        if( operands.isgoto ) text += " : " + operands.labels;
    }
    markline();
    CGENWRITELINE(text + " );", true);
}
