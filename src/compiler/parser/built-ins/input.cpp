// INPUT and LINE INPUT.

#include "parser/built-ins/input.h"

#include "ast/tree.h"
#include "ast/unwind.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/built-ins/builtin.h"
#include "parser/expressions/atom.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/recovery.h"
#include "runtime-calls/file.h"
#include "runtime-calls/string.h"
#include "symbols/label.h"

#include <utility>

namespace {
// Where the text comes from, and what the keyboard's user sees
struct INPUTSOURCE {
    bool        isfile = false;
    // The file number when `isfile` is set, else the prompt, or null for neither. linetarget also
    // keeps the first expression here until it knows whether that is the target.
    ASTNODEREC *fileorprompt = nullptr;
    bool        question = true;  // a question mark behind the prompt
    bool        newline = true;   // behind what the user types

    // A semicolon right behind the keyword turns the newline off, so this must run before a file
    // or prompt is read.
    void readnewline() { newline = !LEXACCEPTTOKEN(';'); }

    bool readfile() {
        isfile = LEXACCEPTTOKEN('#');
        if( isfile ) fileorprompt = HFILENUMBER();
        return isfile;
    }

    // ";" or ","; false when neither follows.
    bool readseparator() {
        // A comma, like a missing separator, leaves `question` false: INPUT "Name", n shows no
        // question mark.
        question = LEXACCEPTTOKEN(';');
        return question || HACCEPTCOMMA();
    }

    void reportseparator() const { ERRPOSTTOKEN(isfile ? ERR_EXPECTED_COMMA : ERR_EXPECTED_COMMA_OR_SEMICOLON); }
};
}

// Only posts errors. The callers go on with the target in either case.
static void checktarget(const ASTNODEREC *target) {
    if( ASTLITSTRSYMOF(target) ) ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER, true);
    else if( ASTISREADONLYEXPR(target) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT);
}

// ---- INPUT

static ASTNODEREC *readprompt() {
    ASTNODEREC *prompt = CSTRINGTOKEN(false);
    LEXADVANCE();
    // A wide prompt is converted, so RTLCALLINPUTBEGIN is given a narrow one.
    return DTYPEPLAIN(prompt->type) == DT_WSTRING ? RTLCALLWSTRTOSTR(prompt) : prompt;
}

bool CINPUTSTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    SYMBOLREC *behind = nullptr;
    const RESUMESBEHIND items(behind);
    INPUTSOURCE source;
    source.readnewline();
    // Only a string literal counts as a prompt here. In INPUT s the variable is the first target,
    // while LINE INPUT takes any expression and decides later.
    if( !source.readfile() && LEXTOKENCLASS() == TKCLASS_STRING ) source.fileorprompt = readprompt();
    if( source.fileorprompt && !source.readseparator() ) source.reportseparator();
    // This call has to come before the items, which read from the source that it sets up.
    if( !RTLCALLINPUTBEGIN(source.isfile, source.fileorprompt, source.question, source.newline) ) return false;
    do {
        ASTNODEREC *target = CVARORDEREF();
        if( !target ) {
            ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
            HSKIPTOTOKEN(',');
            // In this loop `continue` goes to the condition, so the comma that was skipped to is
            // taken and the next target is read.
            continue;
        }
        checktarget(target);
        if( !RTLCALLINPUTITEM(target) ) return false;
    } while( HACCEPTCOMMA() );
    // The label exists only if one was set while the items were built. It goes behind the last of
    // them.
    if( behind ) HPLACELABEL(behind);
    return true;
}

// ---- LINE INPUT

static bool isunsized(const ASTNODEREC *text) { return SYMBISSTRING(DTYPEPLAIN(text->type)) && !RTLSTRSIZEARG(text); }

// Behind a buffer of unknown size, a number is its length: *p, 80. A text is the target, and the buffer its prompt.
static ASTNODEREC *targetorlength(INPUTSOURCE &source, ASTNODEREC *&length) {
    ASTNODEREC *second = CEXPRMAIN();
    if( !second || SYMBISSTRING(DTYPEPLAIN(second->type)) ) {
        // A text that is computed, such as a + b, has no memory to take the input. The error is
        // posted, and the tree still goes back as the target.
        if( second && !ASTDENOTESMEMORY(second) ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        return second;
    }
    length = second;
    // The buffer moves out of the source, so it isn't used as prompt as well: LINE INPUT *p, 80
    // ends with target *p, length 80 and no prompt.
    return std::exchange(source.fileorprompt, nullptr);
}

// What stands first is a prompt when a separator follows, else the target.
static ASTNODEREC *linetarget(INPUTSOURCE &source, ASTNODEREC *&length) {
    if( !source.readfile() ) source.fileorprompt = CEXPRMAIN();
    if( source.readseparator() ) {
        // Only a comma leaves the question open. Behind a semicolon, what came first is a prompt
        // for certain.
        const bool maybetarget = !source.isfile && !source.question && source.fileorprompt
                                 && isunsized(source.fileorprompt);
        return maybetarget ? targetorlength(source, length) : CVARORDEREF();
    }
    if( source.isfile || !source.fileorprompt ) {
        // A file number, or nothing at all, can't be the target itself. The separator is reported,
        // and the target is still looked for.
        source.reportseparator();
        return CVARORDEREF();
    }
    // Without a separator the expression was the target all along, as in LINE INPUT s.
    return std::exchange(source.fileorprompt, nullptr);
}

// A buffer of unknown size needs a length.
static ASTNODEREC *readlength(const ASTNODEREC *target) {
    if( !isunsized(target) ) return nullptr;
    if( HACCEPTCOMMA() ) return HREQUIREEXPR(DT_INTEGER);
    ERRPOSTTOKEN(ERR_EXPECTED_COMMA);
    return nullptr;
}

bool CLINEINPUTSTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // The second advance passes INPUT, the first one LINE.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    INPUTSOURCE source;
    source.readnewline();
    ASTNODEREC *length = nullptr, *target = linetarget(source, length);
    if( !target ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        HSKIPSTMT();
        // True although nothing was built: the error is posted and the rest of the statement
        // skipped, so the caller has nothing left to do.
        return true;
    }
    checktarget(target);
    if( !SYMBISSTRING(DTYPEPLAIN(target->type)) ) {
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        ASTFREETREE(target);
        return true;
    }
    // targetorlength may have read the length already. Asking again would demand a second comma.
    if( !length ) length = readlength(target);
    // Both builders take the same arguments, so only the width of the target chooses between them.
    const auto build = DTYPEPLAIN(target->type) == DT_WSTRING ? RTLCALLLINEINPUTWSTR : RTLCALLLINEINPUT;
    return build(source.isfile, source.fileorprompt, target, length, source.question, source.newline);
}
