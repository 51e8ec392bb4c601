// Reports: the form of each line, and what keeps one mistake from being reported twice.

#include "core/error.h"

#include "core/env.h"
#include "core/habits.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "symbols/keyword.h"
#include "symbols/lookup.h"
#include "symbols/symb.h"
#include "symbols/text.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <set>
#include <tuple>
#include <unordered_set>
#include <utility>
#include <vector>

// ---- texts

static constexpr std::string_view errortexts[] = {
#define ROW( number, name, text ) text,
    ERROR_MESSAGES( ROW )
#undef ROW
};

namespace {
// A row is shown only if its level is at least OPT_WARNING_LEVEL, so raising that option hides the
// lower levels.
struct WARNINGROW {
    int              level;
    std::string_view text;
};
}
static constexpr WARNINGROW warnings[] = {
#define ROW( number, name, level, text ) { level, text },
    WARNING_MESSAGES( ROW )
#undef ROW
};

// Runs at compile time. Entry i must hold i + 1: a list numbered 1, 2, 4 fails at index 2, where 3
// is due. Lookups use number - 1 as the index, so a gap, duplicate or swap in the lists has to
// stop the build.
template<size_t COUNT>
static constexpr bool standsatitsown(const int (&numbers)[COUNT]) {
    for( size_t i = 0; i < COUNT; i++ ) {
        if( numbers[i] != int(i) + 1 ) return false;
    }
    return true;
}
// Variadic, because the error and warning lists have different numbers of columns and only the
// first is wanted.
#define ROW( number, ... ) number,
static_assert(standsatitsown({ ERROR_MESSAGES( ROW ) }), "a message's number is its place in the list");
static_assert(standsatitsown({ WARNING_MESSAGES( ROW ) }), "a warning's number is its place in the list");
#undef ROW

// Error 1 is errortexts[0]; a number outside the table gives an empty view instead of reading past
// it.
std::string_view ERRTEXT(int error) {
    return error >= 1 && error <= int(std::size(errortexts)) ? errortexts[error - 1] : std::string_view();
}

// ---- state

namespace {
// What a report says about the parameter being compiled. The number is the one the user counts,
// without the hidden instance parameter.
struct PARAMCTX {
    SYMBOLREC  *proc;    // or null, and then
    int         token;   // the keyword that names the operation
    int         number;  // 0 or less: none
    std::string name;
};
}

// One state for the whole compiler. ERRSTARTUP() resets the counters and positions, ERRSHUTDOWN()
// empties the sets and contexts; total outlives the shutdown, so ERRTOTAL() still answers after
// it.
static struct {
    int  started = 0;
    // Printed errors, and warnings too under PEDANTIC_ERROR. While it is 0, nothing counts as a
    // follow-up.
    int  total = 0;
    bool muted = false;
    int  laststmt = -1;  // that reported an error, and the token where it did
    // The lexer state is part of the key, since an equal count of advances in another state is a
    // different token.
    std::pair<const LEXERSTATE *, unsigned> lasttoken;
    std::pair<const LEXERSTATE *, int> passedline;
    std::unordered_set<int> faulty;              // statements that had an error
    // Kept in the spelling that was passed in, unlike the two sets below.
    std::unordered_set<std::string> undefined;
    std::unordered_set<std::string> passedover;  // in upper case
    std::unordered_set<std::string> losttypes;   // the same; nothing that stumbles over one is news
    bool allpassedover = false;
    std::vector<PARAMCTX> contexts;
    const ERRNOTE *note = nullptr;  // the innermost
    bool isasking = false;          // for its text
    int  module = 0;         // the number of the module
    bool isrepeated = false; // it is compiled again: what it was warned of is known
    std::set<std::tuple<std::string, int, WARNMSGNUM>> warned;  // by file and line, in all passes of the module
} reporter;

void ERRSTARTUP() {
    reporter.started++;
    reporter.total = 0;
    reporter.muted = false;
    reporter.laststmt = -1;
    reporter.lasttoken = {};
    reporter.passedline = {};
    reporter.allpassedover = false;
    // Must be compared before the next line overwrites the old module number.
    reporter.isrepeated = env.modulenumber == reporter.module;
    reporter.module = env.modulenumber;
    // Kept for another pass over the same module, so that ERRWARNLINE() can tell what an earlier
    // pass has printed.
    if( !reporter.isrepeated ) reporter.warned.clear();
}

void ERRSHUTDOWN() {
    reporter.contexts.clear();
    reporter.note = nullptr;
    reporter.faulty.clear();
    reporter.undefined.clear();
    reporter.passedover.clear();
    reporter.losttypes.clear();
    reporter.started--;
}

void ERRMUTE() { reporter.muted = true; }
void ERRUNMUTE() { reporter.muted = false; }

// Makes the total look as if the limit had been reached: with a maximum of 10 and 3 errors so far
// it becomes 10, while a higher total stays.
void ERRGIVEUP() {
    ERRMUTE();
    reporter.total = std::max(reporter.total, int(COREOPTIONGET(OPT_MAX_ERRORS)));
}

int  ERRTOTAL() { return reporter.total; }

// ---- parts of messages

static void print(std::string_view text) {
    if( !text.empty() ) fwrite(text.data(), 1, text.size(), stdout);
}

// ", found 'bar'"
static void printdetail(std::string_view detail, unsigned form) {
    // The comma wins if both bits are set; with neither, a blank separates.
    print(form & ERRFORM_COMMA ? ", " : form & ERRFORM_COLON ? ": " : " ");
    if( form & ERRFORM_QUOTED ) print("\"");
    print(detail);
    if( form & ERRFORM_QUOTED ) print("\"");
}

// A text with a null data pointer means "take the current token"; an empty text that isn't null
// gives an empty result. Ends of line or file and token ids up to the blank have nothing to show
// either.
std::string ERRTOKENDETAIL(bool before, bool comma, std::string_view text) {
    constexpr size_t MAX_SHOWN = 1024;  // a number has as many digits as it likes
    // Owns the characters that text views from here on, so it has to live until the return.
    const std::string tokentext = text.data() == nullptr ? LEXSHOWNTEXT(MAX_SHOWN) : std::string();
    if( text.data() == nullptr ) text = tokentext;
    TOKENID token = LEXTOKENID();
    if( text.empty() || token <= ' ' || token == TK_EOL || token == TK_EOF ) return {};

    std::string detail = comma ? ", " : "";
    detail += before ? "before '" : "found '";
    return detail.append(text.substr(0, MAX_SHOWN)) += '\'';
}

// One shared bit is enough for a dialect to be listed. Two matches give "A or B, found 'x'"; with
// none the comma goes too, leaving "found 'x'".
std::string ERRLANGLIST(unsigned langbits, std::string_view text) {
    std::string names;
    for( int lang = 0; lang < LANGID_COUNT; lang++ ) {
        if( !(CORELANGFEATURES(lang) & langbits) ) continue;
        if( !names.empty() ) names += " or ";
        names += CORELANGNAME(lang);
    }
    return names + ERRTOKENDETAIL(false, !names.empty(), text);
}

// ---- parameter contexts

void ERRPARAMCTXPUSH(SYMBOLREC *proc, int token, int number, std::string_view name) {
    // Users don't count the hidden instance parameter.
    if( proc && (proc->pattrib & PATTR_METHOD) && number > 1 ) number--;
    // The name is copied, but proc is kept as a pointer and must stay valid until the pop.
    // Parameter 3 of a method is stored as 2.
    reporter.contexts.push_back({ proc, token, number, std::string(name) });
}

// Each pop needs its push: pop_back() on an empty vector is undefined. Contexts nest, and reports
// use the last one.
void ERRPARAMCTXPOP() { reporter.contexts.pop_back(); }
static bool ERRPARAMCTXACTIVE() { return !reporter.contexts.empty(); }

// A name given at the push wins. Otherwise the list is walked, with a method's instance parameter
// counted as 0: for (this, a, b), number 2 finds b. A number past the end gives an empty name. The
// view may point into the context, so it must not be used after the pop.
static std::string_view parametername(const PARAMCTX &context) {
    if( !context.name.empty() || !context.proc ) return context.name;
    int number = context.proc->pattrib & PATTR_METHOD ? 0 : 1;
    for( SYMBOLREC *param = context.proc->proc.params.head; param; param = param->next, number++ ) {
        if( number == context.number ) return param->name;
    }
    return {};
}

// "FOO()", or empty: for runtime procedures that the source doesn't name, and while a procedure pointer is declared
static std::string procedurename(SYMBOLREC *proc) {
    constexpr unsigned signatures = PATTR_CONSTRUCTOR | PATTR_DESTRUCTOR0 | PATTR_DESTRUCTOR1 | PATTR_OPERATOR;
    std::string name(proc->name);
    if( proc->stats & STAT_RTL ) {
        // Other runtime procedures leave the chain here and get the plain "NAME()" below.
        if( name.starts_with("ZQ_") ) return {};
    } else if( proc->stats & STAT_FUNCPTR ) {
        return SYMBPROCSIGTOTEXT(proc);
    } else if( proc->pattrib & signatures ) {
        return SYMBPROCDISPLAYSIG(proc);
    }
    return name.empty() ? name : name + "()";
}

// Appends the innermost context to the detail: number 2, name bar and procedure FOO give "at
// parameter 2 (bar) of FOO()", and number 0 gives just "FOO()".
static std::string ERRPARAMCTXTEXT(std::string_view detail) {
    std::string text(detail);
    if( reporter.contexts.empty() ) return text;
    // Tests for null, not for empty: a caller without a detail passes {} and gets no leading
    // blank.
    if( detail.data() != nullptr ) text += ' ';

    const PARAMCTX &context = reporter.contexts.back();
    if( context.number > 0 ) {
        text += "at parameter " + std::to_string(context.number);
        std::string_view name = parametername(context);
        if( !name.empty() ) text.append(" (").append(name) += ')';
    }
    std::string of = context.proc ? procedurename(context.proc)
                                  : std::string(SYMBTOKENIDTOTEXT(TOKENID(context.token)));
    if( !of.empty() && context.number > 0 ) text += " of ";
    return text + of;
}

// ---- notes

ERRNOTE::ERRNOTE(TEXT text, bool isknown) : text(std::move(text)), isknown(isknown), outer(reporter.note) {
    // Notes form a stack linked through outer. Since the destructor puts outer back, they must be
    // destroyed in the reverse order of their creation.
    reporter.note = this;
}
ERRNOTE::~ERRNOTE() { reporter.note = outer; }

// ---- names that are taken

static bool istaken(std::string_view name) {
    TOKENID    id;
    TOKENCLASS cls;
    const SYMBCHAIN *chain = SYMBLOOKUP(name, id, cls);
    if( cls != TKCLASS_IDENTIFIER ) return true;
    // A runtime procedure counts as taken although it lexes as an identifier; only the first
    // symbol of the chain is looked at.
    return chain && chain->sym->kind == SYMB_PROC && (chain->sym->stats & STAT_RTL);
}

// The name in "found 'bar'", "at parameter 1 (bar)" or "bar"
static std::string_view refusedname(std::string_view detail) {
    constexpr std::string_view FOUND = "found '";
    if( ERRPARAMCTXACTIVE() ) return parametername(reporter.contexts.back());
    if( !detail.starts_with(FOUND) ) return detail;
    detail.remove_prefix(FOUND.size());
    // Without a closing quote find() returns npos, and substr() then takes all that is left.
    return detail.substr(0, detail.find('\''));
}

static bool isaboutname(ERRMSGNUM error) {
    return error == ERR_DUPLICATED_DEFINITION || error == ERR_EXPECTED_IDENTIFIER
        || error == ERR_ILLEGAL_SPECIFICATION || error == ERR_UDTS_WITH_METHODS_MUST_HAVE_UNIQUE_NAMES;
}

// "window is a keyword", "size is a property of T", where an error is about a new name that is one
static std::string namenote(ERRMSGNUM error, std::string_view detail) {
    if( !isaboutname(error) ) return {};
    const std::string name(refusedname(detail));
    if( !name.empty() && istaken(name) ) return name + " is a keyword";
    const SYMBOLREC *present = error == ERR_DUPLICATED_DEFINITION ? symb.nametaken : nullptr;
    if( !present ) return {};
    // If the symbol's name is the upper-case form of what was written, the note keeps the user's
    // spelling; otherwise it shows the symbol's own name.
    const bool iswritten = TXTUPPERCOPY(name) == std::string_view(present->name);
    return (iswritten ? name : std::string(present->name)) + " is " + SYMBKINDTOTEXT(present);
}

// The innermost one that has something to say. It may look ahead in the source: what is wrong there is no news then.
static std::string asknotes() {
    std::string text;
    // While this is set ERRPOSTLINE() returns before it touches any state, so errors met while
    // looking ahead neither print nor mark the statement.
    reporter.isasking = true;
    for( const ERRNOTE *note = reporter.note; note && text.empty(); note = note->outer ) text = note->text();
    reporter.isasking = false;
    return text;
}

// " (...)"
static std::string noteon(ERRMSGNUM error, std::string_view detail, bool isattoken) {
    // The first source with something to say wins: habits, then the ERRNOTE stack, then the name
    // itself. Outside startup and shutdown only the stack is asked.
    std::string note = reporter.started > 0 && isattoken ? ERRHABITNOTE() : std::string();
    if( note.empty() ) note = asknotes();
    if( note.empty() && reporter.started > 0 ) note = namenote(error, detail);
    return note.empty() ? note : " (" + note + ")";
}

// ---- errors

// zq shows the line behind the report, in 'print foo bar'; the other dialects below it, with a marker.
static std::string sourceline() {
    const bool        oneline = CORELANGHAS(LANG_ONE_LINE_ERRORS);
    std::string       marker;
    const std::string line = LEXLINEWITHCARET(marker, oneline);
    if( line.empty() ) return {};
    return oneline ? " in '" + line + "'" : "\n" + line + "\n" + marker;
}

// Gives "path(12) error 5: text, found 'x' (note)" and then the source line. Without a path it
// starts at "error"; a line of 0 or less leaves the parentheses empty.
static void printreport(int error, std::string_view detail, unsigned form, int line, std::string_view source,
                        std::string_view extra, std::string_view note) {
    if( !env.file.path.empty() ) {
        print(env.file.path);
        print("(");
        if( line > 0 ) print(std::to_string(line));
        print(") ");
    }
    print("error");
    // A user message is only its own text: number, extra, note and source are left out.
    if( error == ERR_USER_MESSAGE ) {
        print(": ");
        print(detail);
        return print("\n");
    }
    print(" " + std::to_string(error) + ": ");
    print(ERRTEXT(error));
    print(extra);
    if( !detail.empty() ) printdetail(detail, form);
    print(note);
    print(source);
    print("\n");
}

static std::pair<const LEXERSTATE *, unsigned> currenttoken() { return { lex, lex->advances }; }

static void rememberreport() {
    reporter.laststmt = env.stmtcount;
    reporter.lasttoken = currenttoken();
}

// Nothing follows from a report that was never printed.
static bool hasreported() { return reporter.total > 0; }

static std::pair<const LEXERSTATE *, int> currentline() { return { lex, LEXLINE() }; }
static void passoverline() { reporter.passedline = currentline(); }

// Any one match is enough: same statement, same token, or a line that was passed over. The token
// catches an error repeated at the same place after the statement count has moved on.
bool ERRISFOLLOWUP() {
    return hasreported() && (env.stmtcount == reporter.laststmt || currenttoken() == reporter.lasttoken
                             || currentline() == reporter.passedline);
}

// The current statement has an error. False: another one before this.
static bool noteerror() {
    // Has to be asked before rememberreport(), which makes the current statement and token the
    // last ones and would turn the answer to true.
    const bool isfollowup = ERRISFOLLOWUP();
    rememberreport();
    // A follow-up known only by its statement or token marks nothing new as faulty; one on a
    // passed-over line does, as its statement may be another.
    if( !isfollowup || currentline() == reporter.passedline ) reporter.faulty.insert(env.stmtcount);
    return !isfollowup;
}

bool ERRHADERROR(int stmt) { return hasreported() && reporter.faulty.contains(stmt); }

// True at a word that still has no meaning and was recorded as a lost type. Once the name has a
// symbol, errors at it are reported again.
static bool isatlosttype() {
    if( !hasreported() || reporter.losttypes.empty() || !LEXATWORD() ) return false;
    const bool isnone = LEXTOKENCLASS() != TKCLASS_IDENTIFIER || !LEXTOKENCHAIN();
    return isnone && reporter.losttypes.contains(TXTUPPERCOPY(LEXTOKENTEXT()));
}

// All errors come through here. With ERRLINE_CURRENT the report is tied to the current token and
// dropped if it is a follow-up; an explicit line skips that test and leaves the statement
// unmarked.
void ERRPOSTLINE(ERRMSGNUM error, std::string_view detail, int line, unsigned form, std::string_view extra) {
    if( reporter.muted || reporter.isasking || (reporter.note && reporter.note->isknown) ) return;

    const bool isattoken = line == ERRLINE_CURRENT;
    // noteerror() goes first, so that the statement counts as faulty even where a lost type keeps
    // the report from being printed.
    if( isattoken ) {
        if( !noteerror() || isatlosttype() ) return;
        line = LEXLINE();
        if( lex->pendings ) passoverline();  // a macro may have what is wrong more than once
    }
    // The text of another line is no longer at hand. A note may look ahead, which moves the marker.
    const bool        showline = COREOPTIONGET(OPT_SHOW_ERROR_LINE) && line > 0 && line == LEXLINE();
    const std::string source   = showline ? sourceline() : std::string();
    const std::string note     = noteon(error, detail, isattoken);
    std::string extended;
    // detail is only a view; extended owns the joined text until it is printed.
    if( reporter.started > 0 && ERRPARAMCTXACTIVE() ) detail = extended = ERRPARAMCTXTEXT(detail);
    printreport(error, detail, form, line, source, extra, note);

    // With a limit of 10 the tenth error is still printed, followed by the closing message, which
    // is not counted itself.
    if( ++reporter.total >= COREOPTIONGET(OPT_MAX_ERRORS) ) {
        printreport(ERR_TOO_MANY_ERRORS, {}, ERRFORM_BLANK, line, {}, {}, {});
        ERRMUTE();
    }
}

// Inside a parameter context the place is told by the parameter, so the token is left out.
void ERRPOSTTOKEN(ERRMSGNUM error, bool before, std::string_view extra) {
    if( ERRPARAMCTXACTIVE() ) return ERRPOSTLINE(error, {}, ERRLINE_CURRENT, ERRFORM_COMMA, extra);
    if( !reporter.muted ) ERRPOSTLINE(error, ERRTOKENDETAIL(before), ERRLINE_CURRENT, ERRFORM_COMMA, extra);
}

// The blank form is used because ERRLANGLIST() brings its own comma before "found".
void ERRPOSTLANGONLY(unsigned langbits, ERRMSGNUM error, std::string_view token) {
    ERRPOSTLINE(error, ERRLANGLIST(langbits, token), ERRLINE_CURRENT, ERRFORM_BLANK);
}

// Passes a real line instead of ERRLINE_CURRENT, so an earlier error on the statement doesn't hide
// it. Passing over the line afterwards limits this to one report per line and turns later errors
// there into follow-ups.
void ERRPOSTAHEAD(ERRMSGNUM error, std::string_view detail) {
    if( hasreported() && currentline() == reporter.passedline ) return;
    ERRPOSTLINE(error, detail, LEXLINE());
    passoverline();
}

void ERRPOSTPARAM(SYMBOLREC *proc, int number, std::string_view name, ERRMSGNUM error) {
    ERRPARAMCTXPUSH(proc, TK_NONE, number, name);
    ERRPOSTLINE(error, {});
    ERRPARAMCTXPOP();
}

bool ERRISPASSEDOVER(std::string_view name) {
    return hasreported() && (reporter.allpassedover || reporter.passedover.contains(TXTUPPERCOPY(name)));
}

// The insertion comes last in the test, so a name is recorded only when its report is about to be
// posted. A later use prints nothing, but noteerror() still makes the rest of its statement a
// follow-up.
void ERRPOSTUNDEFONCE(ERRMSGNUM error, std::string_view name) {
    // What a report on the same statement keeps from being named here is named at its next use.
    if( !ERRISFOLLOWUP() && !ERRISPASSEDOVER(name) && reporter.undefined.insert(std::string(name)).second )
        ERRPOSTLINE(error, name);
    else noteerror();
}

void ERRPASSOVERNAME(std::string_view name) { reporter.passedover.insert(TXTUPPERCOPY(name)); }
void ERRLOSTTYPE(std::string_view name) { reporter.losttypes.insert(TXTUPPERCOPY(name)); }
// Holds for every name until the next ERRSTARTUP().
void ERRPASSOVERNAMES() { reporter.allpassedover = true; }

// Treats the statement as already reported without marking it faulty. It has no effect until some
// error has been printed.
void ERRPASSOVERSTMT() { rememberreport(); }

void ERRPOSTINTERNAL(std::string_view procedure) { ERRPOSTLINE(ERR_INTERNAL, procedure); }

// ---- warnings

void ERRWARNLINE(WARNMSGNUM warning, std::string_view detail, int line, unsigned form, std::string_view extra) {
    if( warning < 1 || warning > int(std::size(warnings)) ) return;
    const WARNINGROW &row = warnings[warning - 1];
    // Returns before the warning is recorded below, so one that was hidden here is not taken for
    // known in a later pass.
    if( row.level < COREOPTIONGET(OPT_WARNING_LEVEL) || reporter.muted ) return;
    // Within the first pass a repeated warning on the same line is still printed; only a repeated
    // pass drops the ones already in the set.
    const bool isnew = reporter.warned.emplace(env.file.path, line, warning).second;
    if( !isnew && reporter.isrepeated ) return;

    bool aserror = COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_ERROR;
    // Counts in ERRTOTAL(), and from then on follow-up errors are recognised as after a printed
    // error.
    if( aserror ) reporter.total++;

    std::string extended;
    if( reporter.started > 0 && ERRPARAMCTXACTIVE() ) detail = extended = ERRPARAMCTXTEXT(detail);

    // Without a source, the detail says which file it is about.
    if( !env.file.path.empty() ) {
        print(env.file.path);
    } else {
        print(detail);
        // Null, not just empty, so that the test below doesn't print the detail a second time.
        detail = {};
    }
    print(line > 0 ? "(" + std::to_string(line) + ")" : "()");
    if( aserror ) print(" error");
    // Warning 3 of level 1 reads "warning 3(1): ".
    print(" warning " + std::to_string(warning) + "(" + std::to_string(row.level) + "): ");
    print(row.text);
    print(extra);
    if( detail.data() != nullptr ) printdetail(detail, form);
    print("\n");
}

void ERRWARNHERE(WARNMSGNUM warning, std::string_view detail, unsigned form, std::string_view extra) {
    ERRWARNLINE(warning, detail, LEXLINE(), form, extra);
}

void ERRWARNPARAM(SYMBOLREC *proc, int number, std::string_view name, WARNMSGNUM warning) {
    ERRPARAMCTXPUSH(proc, TK_NONE, number, name);
    ERRWARNHERE(warning);
    ERRPARAMCTXPOP();
}
