// PRINT, LPRINT, WRITE and PRINT USING, one call an item; and the console's statements.

#include "parser/built-ins/print.h"

#include "ast/const.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/built-ins/builtin.h"
#include "parser/expressions/expr.h"
#include "runtime-calls/file.h"
#include "runtime-calls/print.h"

#include <optional>

// Turns output statements into run-time calls, one for each item, and console statements into a
// single call. CPRINTSTATEMENT chooses the target, then has PRINTITEMS read items until one ends
// the line, and lets finish() add what is still owed: a newline or the end of USING. The file
// number is parsed once and kept as a tree; calls get copies of it, and the original is freed at
// the end. Most console functions also serve as expressions, where isfunction selects the form
// that returns a value.
static constexpr int PRINTER = -1;  // as a file number
static constexpr int UNCHANGED = -1;

// ---- PRINT

namespace {
// One statement's items.
class PRINTITEMS {
    // Owned by this object and freed in its destructor, so calls must be given filenode(), not
    // this tree.
    ASTNODEREC *file;
    bool        toprinter;
    bool        isusing = false, hasitems = false;
    SYMBOLREC  *usingend = nullptr;           // where RESUME NEXT goes on behind an error in USING's items
    // Declared after usingend, to which it is tied, so that it is destroyed first.
    std::optional<RESUMESBEHIND> usingitems;  // not in its format: then nothing has begun that has to end

    ASTNODEREC *filenode() const { return ASTCOPYTREE(file); }

    bool beginusing() {
        if( isusing ) {
            ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
            // A second USING in one statement is an error, but the first is still ended before
            // another is begun.
            if( !RTLCALLPRINTUSINGEND(filenode(), toprinter) ) return false;
        }
        ASTNODEREC *format = HREQUIREEXPR(DT_STRING);
        if( !LEXACCEPTTOKEN(';') ) ERRPOSTTOKEN(ERR_EXPECTED_SEMICOLON);
        isusing = true;
        const bool hasbegun = RTLCALLPRINTUSINGINIT(format, toprinter);
        usingitems.emplace(usingend);
        return hasbegun;
    }

    // Earlier items are there before one that may wait, fail or write elsewhere itself.
    void showearlier(const ASTNODEREC *expr) {
        const bool isplain = !expr || (ASTISPLAINVALUE(expr) && !DTYPEISUDT(expr->type));
        // Tests hasitems before updating it, so the first item behind USING triggers nothing. In
        // PRINT USING "## ##"; a; f(b) the call for a is followed by this one before f runs.
        // Outside USING hasitems stays false.
        if( hasitems && !toprinter && !isplain ) RTLCALLPRINTUSINGSHOW();
        hasitems = isusing;
    }

    // SPC(n) and TAB(n) are items of their own, and ";" follows them.
    ASTNODEREC *readspacing() {
        LEXADVANCE(LEXOPT_DIALECTSUFFIX);
        HEXPECTLPAREN();
        ASTNODEREC *count = HREQUIREEXPR(DT_INTEGER);
        HEXPECTRPAREN();
        return count;
    }

    static PRINTEND readend() {
        if( HACCEPTCOMMA() ) return PRINT_ZONE;
        return LEXACCEPTTOKEN(';') ? PRINT_GOON : PRINT_NEWLINE;
    }

public:
    // LAST means that the item's own call ended the line; NOTHING that there was neither an item
    // nor a separator, which leaves the newline to finish().
    enum OUTCOME { MORE, LAST, NOTHING, FAILED };

    PRINTITEMS(ASTNODEREC *file, bool toprinter) : file(file), toprinter(toprinter) {}
    ~PRINTITEMS() { ASTFREETREE(file); }

    OUTCOME item() {
        // Checked before each item, as USING may follow ordinary items in the same statement.
        if( LEXACCEPTTOKEN(KW_USING, LEXOPT_NOSUFFIX) && !beginusing() ) return FAILED;

        TOKENID token = LEXTOKENID();
        const bool isspacing = token == KW_SPC || token == KW_TAB;
        ASTNODEREC *expr = isspacing ? readspacing() : CEXPRMAIN();
        const PRINTEND end = readend();
        if( end == PRINT_ZONE && isusing ) ERRPOSTTOKEN(ERR_EXPECTED_SEMICOLON);
        // Reached by an empty PRINT and after a trailing separator. In PRINT a; the item a gives
        // MORE, then this gives NOTHING and no newline follows.
        if( !expr && end == PRINT_NEWLINE ) return NOTHING;

        showearlier(expr);
        if( isspacing ) {
            if( end != PRINT_GOON ) ERRPOSTTOKEN(ERR_EXPECTED_SEMICOLON);
            if( !RTLCALLPRINTTABSPC(filenode(), expr, token == KW_TAB, toprinter) ) return FAILED;
        } else {
            bool done = isusing ? RTLCALLPRINTUSING(filenode(), expr, end, toprinter)
                                : RTLCALLPRINT(filenode(), expr, end, toprinter);
            // A value that can't be printed is reported, yet the loop goes on, so the rest of the
            // line is still parsed. A failed SPC or TAB call ends the statement instead.
            if( !done ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        }
        return end == PRINT_NEWLINE ? LAST : MORE;
    }

    bool finish(bool isempty) {
        // Without USING a newline is due just for a PRINT with no items and no separators;
        // otherwise the last item's call has dealt with the line's end.
        if( !isusing ) return !isempty || RTLCALLPRINT(filenode(), nullptr, PRINT_NEWLINE, toprinter);
        // The label must precede the end call: resuming behind a failed item then still ends the
        // USING that was begun.
        if( usingend ) HPLACELABEL(usingend);
        return RTLCALLPRINTUSINGEND(filenode(), toprinter);
    }
};
}

// The items' calls tell nothing of errors: a file that takes no text is one before them.
static ASTNODEREC *outputfile() {
    // Looks for "#" before HOUTPUTFILE reads it. The check gets its own copy of the tree, as the
    // original is returned for the items.
    const bool  isfile = LEXTOKENID() == '#';
    ASTNODEREC *file = HOUTPUTFILE();
    if( isfile && COREOPTIONGET(OPT_ERROR_CHECK) ) RTLCALLFILETAKESTEXT(ASTCOPYTREE(file));
    return file;
}

bool CPRINTSTATEMENT(int token) {
    bool toprinter = token == KW_LPRINT;
    if( toprinter && !CORELANGHAS(LANG_OPTION) ) {
        ERRPOSTLANGONLY(LANG_OPTION);
        // After the error the statement is parsed as a plain PRINT, so what follows gives no
        // further errors of its own.
        toprinter = false;
    }
    LEXADVANCE(LEXOPT_NOSUFFIX);
    SYMBOLREC *behind = nullptr;
    // Made before the file operand is parsed, so that it covers that operand as well as the items.
    // The label it may ask for is placed behind the whole statement.
    const RESUMESBEHIND items(behind);
    PRINTITEMS stmt(toprinter ? ASTCREATECONSTINT(PRINTER) : outputfile(), toprinter);
    bool isempty = true;
    for( ;; ) {
        auto outcome = stmt.item();
        if( outcome == PRINTITEMS::FAILED ) return false;
        if( outcome != PRINTITEMS::NOTHING ) isempty = false;
        if( outcome == PRINTITEMS::MORE ) continue;
        const bool isfinished = stmt.finish(isempty);
        if( behind ) HPLACELABEL(behind);
        return isfinished;
    }
}

void CWRITESTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    SYMBOLREC *behind = nullptr;
    const RESUMESBEHIND items(behind);
    ASTNODEREC *file = outputfile();
    for( bool isfirst = true, comma = true; comma; isfirst = false ) {
        ASTNODEREC *item = CEXPRMAIN();
        comma = HACCEPTCOMMA();
        // The first round is let through even when empty, so a bare WRITE still writes its
        // newline. WRITE a, makes a call for a, then stops here without one. An empty item between
        // two commas gets a call of its own.
        if( !item && !comma && !isfirst ) break;
        if( !RTLCALLWRITE(ASTCOPYTREE(file), item, comma ? PRINT_ZONE : PRINT_NEWLINE) )
            ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    }
    ASTFREETREE(file);
    if( behind ) HPLACELABEL(behind);
}

// ---- the console

static ASTNODEREC *integer(int value) { return ASTCREATECONSTINT(value); }

// ", n", or what leaves it as it is.
static ASTNODEREC *optionalinteger() { return HACCEPTCOMMA() ? HREQUIREEXPR(DT_INTEGER) : integer(UNCHANGED); }

ASTNODEREC *CVIEWPRINTSTATEMENT(bool isfunction) {
    constexpr int QUERY = -1;
    // The name consists of two tokens, hence two advances.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( isfunction ) {
        HEXPECTLPAREN();
        HEXPECTRPAREN();
        return RTLCALLCONSOLEVIEW(integer(QUERY), integer(QUERY));
    }

    ASTNODEREC *top = CEXPRMAIN(), *bottom = nullptr;
    if( top && !LEXACCEPTTOKEN(KW_TO) ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        // A top line without TO is dropped after the error, and the call gets 0 and 0, just as
        // when no lines are given.
        ASTFREETREE(top);
        top = nullptr;
    } else if( top ) {
        bottom = HREQUIREEXPR(DT_INTEGER);
    }
    ASTNODEREC *call = RTLCALLCONSOLEVIEW(top ? top : integer(0), bottom ? bottom : integer(0));
    // The statement form adds the call to the program itself; the function form above returns it
    // for use in an expression.
    return ASTAPPENDSTMT(call);
}

static ASTNODEREC *widthoperands(bool isfunction) {
    if( LEXACCEPTTOKEN(KW_LPRINT) )
        return RTLCALLWIDTHDEV(ASTCREATESTRLIT("LPT1:"), HREQUIREEXPR(DT_INTEGER), isfunction);
    if( LEXACCEPTTOKEN('#') ) {
        ASTNODEREC *file = HFILENUMBER();
        return RTLCALLWIDTHFILE(file, optionalinteger(), isfunction);
    }
    // WIDTH , 50 sets the second value and passes UNCHANGED for the first.
    if( HACCEPTCOMMA() ) return RTLCALLWIDTH(integer(UNCHANGED), HREQUIREEXPR(DT_INTEGER), isfunction);

    ASTNODEREC *first = HREQUIREEXPR(DT_STRING);
    // The first operand's type decides: a text names a device, a number is a width. It is noted
    // before the second operand is parsed.
    bool isdevice = SYMBISSTRING(first->type);
    ASTNODEREC *second = optionalinteger();
    return isdevice ? RTLCALLWIDTHDEV(first, second, isfunction) : RTLCALLWIDTH(first, second, isfunction);
}

ASTNODEREC *CWIDTHSTATEMENT(bool isfunction) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( !isfunction ) return widthoperands(false);
    // Without parentheses, or with empty ones, the function passes no operands and asks for the
    // current width.
    if( !LEXACCEPTTOKEN('(') ) return RTLCALLWIDTH(nullptr, nullptr, true);
    ASTNODEREC *call = LEXTOKENID() == ')' ? RTLCALLWIDTH(nullptr, nullptr, true) : widthoperands(true);
    HEXPECTRPAREN();
    return call;
}

ASTNODEREC *CCOLORSTATEMENT(bool isfunction) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    bool inparens = isfunction && LEXACCEPTTOKEN('(');
    if( isfunction && !inparens ) return RTLCALLCOLOR(nullptr, nullptr, true);

    // inparens is handed over so that an opening parenthesis taken there is matched by the closing
    // one below.
    ASTNODEREC *foreground = isfunction ? CEXPRMAIN() : HFIRSTOPERAND(inparens);
    ASTNODEREC *background = HACCEPTCOMMA() ? HREQUIREEXPR() : nullptr;
    if( inparens ) HEXPECTRPAREN();
    return RTLCALLCOLOR(foreground, background, isfunction);
}

ASTNODEREC *CSCREENFUNCTION() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( !LEXACCEPTTOKEN('(') ) return RTLCALLPAGESET(nullptr, nullptr, true);
    ASTNODEREC *call, *row = CEXPRMAIN();
    // A row makes this a read of a screen position, with an optional third operand; empty
    // parentheses ask about the pages, like the form without any.
    if( row ) {
        HEXPECTCOMMA();
        ASTNODEREC *column = HREQUIREEXPR(DT_INTEGER);
        call = RTLCALLREADXY(row, column, HACCEPTCOMMA() ? HREQUIREEXPR(DT_INTEGER) : nullptr);
    } else {
        call = RTLCALLPAGESET(nullptr, nullptr, true);
    }
    HEXPECTRPAREN();
    return call;
}
