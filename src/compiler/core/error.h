// Reports: numbered errors and warnings, in the one form in which editors and tools read them.
//
// A statement reports one error only: what follows a first mistake is mostly its echo. At the
// maximum of errors the reporter mutes itself and parsing stops.
#pragma once

#include "core/error-texts.h"

#include <functional>
#include <string>
#include <string_view>

struct SYMBOLREC;

enum ERRMSGNUM : int {
    ERR_USER_MESSAGE = -1,  // #error: the detail is the whole message
    ERR_NONE = 0,
#define ROW( number, name, text ) ERR_##name = number,
    ERROR_MESSAGES( ROW )
#undef ROW
};

enum WARNMSGNUM : int {
    WARN_NONE = 0,
#define ROW( number, name, level, text ) WARN_##name = number,
    WARNING_MESSAGES( ROW )
#undef ROW
};

// How a detail follows the message
enum : unsigned {
    ERRFORM_BLANK  = 0,
    ERRFORM_COMMA  = 1,
    ERRFORM_COLON  = 2,
    ERRFORM_QUOTED = 4,
};

enum : int {
    ERRLINE_CURRENT = 0,  // the lexer's line, once a statement
    ERRLINE_NONE    = -1,
};

// ---- life cycle, per module

void ERRSTARTUP();
void ERRSHUTDOWN();
void ERRMUTE();
void ERRGIVEUP();  // mutes, and the module is read no further
void ERRUNMUTE();
int  ERRTOTAL();

// ---- errors

// The usual one: the current token stands behind the message, "found 'bar'" or "before 'bar'".
void ERRPOSTTOKEN(ERRMSGNUM error, bool before = false, std::string_view extra = {});

void ERRPOSTLINE(ERRMSGNUM error, std::string_view detail, int line = ERRLINE_CURRENT, unsigned form = ERRFORM_COMMA,
                 std::string_view extra = {});

// "Only valid in -lang zqlite or qb, found 'gosub'": the dialects that have one of the LANG_ bits
void ERRPOSTLANGONLY(unsigned langbits, ERRMSGNUM error = ERR_ONLY_VALID_IN_LANG, std::string_view token = {});

// The lexer meets it, maybe as it reads ahead: then the current statement is the one before, and has no error.
// What else the line has may come from it.
void ERRPOSTAHEAD(ERRMSGNUM error, std::string_view detail);

void ERRPOSTPARAM(SYMBOLREC *proc, int number, std::string_view name, ERRMSGNUM error);

// Names the undefined symbol, once a module.
void ERRPOSTUNDEFONCE(ERRMSGNUM error, std::string_view name);
// What else is wrong with the statement may come from the symbol, which has had its report.
void ERRPASSOVERSTMT();
// An unknown name in the skipped rest of a faulty statement, which may have been its declaration: uses are no news.
void ERRPASSOVERNAME(std::string_view name);
bool ERRISPASSEDOVER(std::string_view name);
void ERRLOSTTYPE(std::string_view name);  // a type whose declaration is lost, or reported as missing
void ERRPASSOVERNAMES();  // all of them: a directive is lost that may have declared any

// The statement has had its report, or the parser has not moved on since the last one: a header that opens
// a block counts as several statements.
bool ERRISFOLLOWUP();
bool ERRHADERROR(int stmt);  // that statement

// What should not happen: error 21 with the procedure's name.
void ERRPOSTINTERNAL(std::string_view procedure);

// ---- warnings

void ERRWARNHERE(WARNMSGNUM warning, std::string_view detail = {},
                 unsigned form = ERRFORM_COMMA, std::string_view extra = {});
void ERRWARNLINE(WARNMSGNUM warning, std::string_view detail, int line, unsigned form = ERRFORM_COMMA,
                 std::string_view extra = {});
void ERRWARNPARAM(SYMBOLREC *proc, int number, std::string_view name, WARNMSGNUM warning);

// ---- parameter contexts: while one is active, reports name the parameter instead of the token

// Without a procedure the context names the keyword of the operation by its token id.
void ERRPARAMCTXPUSH(SYMBOLREC *proc, int token, int number, std::string_view name = {});
void ERRPARAMCTXPOP();

// ---- notes: what errors in their lifetime end with, in parentheses: "(its type is missing: AS ...)"

class ERRNOTE {
public:
    using TEXT = std::function<std::string()>;  // asked when an error is shown; may be empty
    // `isknown`: what they are about has had its report, and they are dropped.
    explicit ERRNOTE(TEXT text, bool isknown = false);
    ~ERRNOTE();
    ERRNOTE(const ERRNOTE &) = delete;
    ERRNOTE &operator=(const ERRNOTE &) = delete;

    const TEXT           text;
    const bool           isknown;
    const ERRNOTE *const outer;
};

// ---- parts of messages

std::string_view ERRTEXT(int error);
std::string ERRTOKENDETAIL(bool before, bool comma = false, std::string_view text = {});
std::string ERRLANGLIST(unsigned langbits, std::string_view text = {});
