// Lines of a program's ASM blocks.

#include "backend/x86/inline-asm.h"

#include <algorithm>
#include <vector>

#include "backend/ir.h"
#include "backend/x86/data.h"
#include "backend/x86/text.h"
#include "core/env.h"
#include "core/escape.h"
#include "core/text.h"
#include "symbols/linker-name.h"
#include "symbols/var.h"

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

// The same, or the line has a register of its own: "mov eax, X[rbx]"
static bool hasownform(std::string_view before, const ASMITEM *next) {
    if( IRASMWANTSADDRESS(before) ) return true;
    while( next && !next->sym && TXTTRIM(next->text).empty() ) next = next->next;
    return next && !next->sym && TXTTRIM(next->text).starts_with('[');
}

// ---- sizes: "inc [X]" means as much as X holds

// In lower case, and without those in brackets: the instruction, its registers, "ptr"
static std::vector<std::string> wordsof(const ASMITEM *items) {
    std::string line;
    for( const ASMITEM *item = items; item; item = item->next ) line += item->sym ? "0" : TXTLOWERCOPY(item->text);

    std::vector<std::string> words(1);
    int                      brackets = 0;
    for( const char c : line ) {
        brackets += (c == '[') - (c == ']');
        if( brackets == 0 && TXTISALPHANUMERIC(static_cast<unsigned char>(c)) ) words.back() += c;
        else if( !words.back().empty() ) words.emplace_back();
    }
    std::erase_if(words, [](const std::string &word) { return word.empty() || word[0] <= '9' || word == "lock"; });
    return words;
}

// The assembler knows what most instructions take from memory, or a register beside it says so. It refuses these where
// nothing does, and only then may the variable: a program can mean a part of it.
static bool needssize(const ASMITEM *items) {
    static const WORDSET withnumber = {
        "mov", "add", "adc", "sub", "sbb", "and", "or", "xor", "cmp", "test", "inc", "dec", "neg", "not", "mul", "imul",
        "div", "idiv", "bt", "bts", "btr", "btc",
    };
    static const WORDSET always = {
        "shl", "sal", "shr", "sar", "rol", "ror", "rcl", "rcr", "movzx", "movsx", "crc32",
        "fld", "fst", "fstp", "fadd", "fsub", "fsubr", "fmul", "fdiv", "fdivr", "fcom", "fcomp", "fild", "fist",
        "fistp", "fisttp", "fiadd", "fisub", "fisubr", "fimul", "fidiv", "fidivr", "ficom", "ficomp",
    };
    const std::vector<std::string> words = wordsof(items);
    if( words.empty() ) return false;
    if( withnumber.count(words[0]) ) return words.size() == 1 || words[1] == "offset";
    const auto issize = [](std::string_view word) { return word == "ptr" || word == "byte" || word.ends_with("word"); };
    return always.count(words[0]) && std::none_of(words.begin(), words.end(), issize);
}

// ---- the line

static std::string variable(SYMBOLREC *var, std::string_view before, const ASMITEM *next) {
    var = SYMBSTORAGEOF(var);
    if( X86ISINFRAME(var) ) return frameplace(var);
    return X86QUOTEDNAME(SYMBEMITNAME(var)) + (isrelocatable() && !hasownform(before, next) ? "[rip]" : "");
}

std::string X86ASMTEXT(const ASMITEM *items) {
    const bool  issizeneeded = needssize(items);
    std::string text;
    for( const ASMITEM *item = items; item; item = item->next ) {
        if( !item->sym ) {
            text += item->text;
        } else if( item->sym->kind == SYMB_VAR ) {
            const std::string place = variable(item->sym, text, item->next);
            if( issizeneeded && !IRASMWANTSADDRESS(text) ) text += X86WIDTHNAME(IRASMSIZE(item->sym));
            text += place;
        } else {
            text += X86QUOTEDNAME(SYMBEMITNAME(item->sym));
        }
    }
    return text;
}

// # 12 "prog.bas"
// mov eax, 5
void X86ASMLINE(std::string_view text, int line, std::string_view file) {
    X86BEFOREASSEMBLY(text);
    X86INTELLINE(text, "# " + std::to_string(line) + " \"" + TXTESCAPEOUT(file) + "\"");
}
