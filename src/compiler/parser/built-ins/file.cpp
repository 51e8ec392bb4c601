// Files: OPEN and CLOSE, SEEK, LOCK and NAME.
//
// Most of these stand as statements and as functions that return an error number. A function's parts may
// be separated by commas.

#include "parser/built-ins/file.h"

#include "ast/const.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/built-ins/builtin.h"
#include "parser/built-ins/file-record.h"
#include "parser/expressions/expr.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "runtime-calls/file.h"

namespace {
// As the runtime library numbers them
enum FILEMODE : int { FILEMODE_BINARY, FILEMODE_RANDOM, FILEMODE_INPUT, FILEMODE_OUTPUT, FILEMODE_APPEND };
// READ and WRITE are bits, so both together make 3.
enum FILERIGHTS : int { FILERIGHTS_NONE = 0, FILERIGHTS_READ = 1, FILERIGHTS_WRITE = 2 };
}

static ASTNODEREC *integer() { return HREQUIREEXPR(DT_INTEGER); }
static ASTNODEREC *text() { return HREQUIREEXPR(DT_STRING); }
static ASTNODEREC *number(int64_t value) { return ASTCREATECONSTINT(value); }

static ASTNODEREC *filenumber() {
    LEXACCEPTTOKEN('#');
    return HFILENUMBER();
}

static void openparen(bool isfunction) {
    // Statements have no parentheses of their own here, so for them this does nothing.
    if( isfunction ) HEXPECTLPAREN();
}
static void closeparen(bool isfunction) {
    if( isfunction ) HEXPECTRPAREN();
}

// ---- OPEN

namespace {
// `hasname` tells whether a name is read behind the device: PIPE has one, CONS has none.
struct DEVICEWORD {
    const char *word;
    OPENDEVICE  device;
    bool        hasname;
};
static constexpr DEVICEWORD devicewords[] = {
    { "CONS", OPEN_CONS, false }, { "ERR", OPEN_ERR, false }, { "PIPE", OPEN_PIPE, true },
    { "SCRN", OPEN_SCRN, false }, { "LPT", OPEN_LPT, true },  { "COM", OPEN_COM, true },
};

// One OPEN, with the defaults for all that may be left out: without FOR the mode is RANDOM, and
// without ACCESS or LOCK the rights are none.
struct OPENSTMT {
    bool        isfunction;
    OPENDEVICE  device = OPEN_FILE;
    bool        hasname = true;
    ASTNODEREC *name = nullptr;
    int         mode = FILEMODE_RANDOM, access = FILERIGHTS_NONE, lock = FILERIGHTS_NONE;
    ASTNODEREC *encoding = nullptr, *file = nullptr, *length = nullptr;

    void separator() {
        // Only the function may have commas between its parts, as in open("a", for input, as #1).
        // A comma in the statement means the short form, so it must not be swallowed here.
        if( isfunction ) HACCEPTCOMMA();
    }

    // A device's name is free for the program's own symbols; ERR is a keyword anyway.
    void readdevice() {
        // In QB mode no device word is looked for; what follows OPEN is read as a name.
        if( COREISQB() ) {
            device = OPEN_QB;
            return;
        }
        if( !LEXATWORD() ) return;
        const std::string word = TXTUPPERCOPY(LEXTOKENTEXT());
        for( const DEVICEWORD &row : devicewords ) {
            if( word != row.word || (LEXTOKENCHAIN() && row.device != OPEN_ERR) ) continue;
            LEXADVANCE();
            device = row.device;
            hasname = row.hasname;
            return;
        }
    }

    // OPEN mode, #file, name ...
    bool isshort() {
        // Behind a device only the long form is possible.
        if( device != OPEN_FILE && device != OPEN_QB ) return false;
        // Behind the first text of a statement, a comma alone shows the short form. It is passed
        // here, so shortform begins at the file number.
        if( !isfunction ) return HACCEPTCOMMA();
        // In a function, separator() may have taken the comma already. What counts is the next
        // word: FOR, ACCESS or AS means the long form.
        TOKENID next = LEXTOKENID();
        return next != KW_FOR && next != KW_ACCESS && next != KW_AS;
    }

    bool readmode() {
        // Without FOR the mode stays RANDOM. False is only for an unknown word behind FOR, which
        // is left unread.
        if( !LEXACCEPTTOKEN(KW_FOR, LEXOPT_NOSUFFIX) ) return true;
        switch( LEXTOKENID() ) {
        case KW_BINARY: mode = FILEMODE_BINARY; break;
        case KW_RANDOM: mode = FILEMODE_RANDOM; break;
        case KW_INPUT:  mode = FILEMODE_INPUT; break;
        case KW_OUTPUT: mode = FILEMODE_OUTPUT; break;
        case KW_APPEND: mode = FILEMODE_APPEND; break;
        default:        return false;
        }
        LEXADVANCE(LEXOPT_NOSUFFIX);
        separator();
        return true;
    }

    void readencoding() {
        // Relies on the order of FILEMODE: BINARY is 0 and RANDOM is 1, so only INPUT, OUTPUT and
        // APPEND can have an encoding. The mode must be read first.
        if( COREISQB() || mode < FILEMODE_INPUT || !LEXACCEPTTOKEN(KW_ENCODING, LEXOPT_NOSUFFIX) ) return;
        encoding = text();
        separator();
    }

    int readrights() {
        // READ WRITE gives 1 | 2 = 3, WRITE alone 2, and neither word 0. READ has to come first.
        int rights = LEXACCEPTTOKEN(KW_READ, LEXOPT_NOSUFFIX) ? FILERIGHTS_READ : FILERIGHTS_NONE;
        if( LEXACCEPTTOKEN(KW_WRITE, LEXOPT_NOSUFFIX) ) rights |= FILERIGHTS_WRITE;
        separator();
        return rights;
    }

    void readfile() {
        // A missing AS is reported, but the file number is read all the same, so the rest of the
        // statement stays in step.
        if( LEXACCEPTTOKEN(KW_AS) ) separator();
        else ERRPOSTTOKEN(ERR_EXPECTED_AS);
        file = filenumber();
        separator();
    }

    void readlength() {
        if( !LEXACCEPTTOKEN(KW_LEN, LEXOPT_NOSUFFIX) ) {
            // Zero stands for a length that isn't given.
            length = number(0);
        } else if( HSKIPASSIGNMARK() ) {
            length = integer();
        } else {
            ERRPOSTTOKEN(ERR_EXPECTED_EQUAL);
            length = number(0);
        }
    }

    ASTNODEREC *longform() {
        // The parts are tried in one fixed order: FOR, ENCODING, ACCESS, SHARED or LOCK, AS, LEN.
        // A part in another place isn't recognised.
        if( !readmode() ) {
            ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
            HSKIPSTMT();
            return nullptr;
        }
        readencoding();
        if( LEXACCEPTTOKEN(KW_ACCESS, LEXOPT_NOSUFFIX) ) access = readrights();
        // SHARED leaves `lock` at none, the same as giving neither word.
        if( LEXACCEPTTOKEN(KW_SHARED, LEXOPT_NOSUFFIX) ) separator();
        else if( LEXACCEPTTOKEN(KW_LOCK, LEXOPT_NOSUFFIX) ) lock = readrights();
        readfile();
        readlength();
        closeparen(isfunction);
        return RTLCALLFILEOPEN(name, number(mode), number(access), number(lock),
                               file, length, encoding, isfunction, device);
    }

    // An item between commas may be left out.
    ASTNODEREC *shortitem(DTYPE type) {
        // In OPEN "R", #1, "f", , "W" the first call takes a comma, sees the next one and gives 0
        // for the length; the second call takes that comma and reads "W". With no comma left, each
        // further item gets its default.
        if( !HACCEPTCOMMA() || LEXTOKENID() == ',' ) return type == DT_STRING ? ASTCREATESTRLIT("") : number(0);
        return HREQUIREEXPR(type);
    }

    ASTNODEREC *shortform() {
        // The text that read() took for the name is the mode in this form. The real name comes
        // behind the file number and replaces it.
        ASTNODEREC *modetext = name;
        file = filenumber();
        HEXPECTCOMMA();
        name = text();
        length = shortitem(DT_INTEGER);
        ASTNODEREC *accesstext = shortitem(DT_STRING);
        ASTNODEREC *locktext = shortitem(DT_STRING);
        closeparen(isfunction);
        return RTLCALLFILEOPENSHORT(name, modetext, accesstext, locktext, file, length, isfunction);
    }

    ASTNODEREC *read() {
        // The device stands in front of the parenthesis, as in open cons(...), so it must be read
        // first.
        readdevice();
        openparen(isfunction);
        if( hasname ) {
            name = text();
            separator();
        } else {
            // A device without a name still passes a text to the call, an empty one.
            name = ASTCREATESTRLIT("");
        }
        return isshort() ? shortform() : longform();
    }
};
}

// ---- CLOSE and NAME

static ASTNODEREC *closestmt(bool isfunction) {
    // The statement takes a list: CLOSE #1, #2 makes one call for each number. The function takes
    // a single number.
    openparen(isfunction);
    LEXACCEPTTOKEN('#');
    ASTNODEREC *call = RTLCALLFILECLOSE(CEXPRMAIN(), isfunction);  // without a number, all files
    while( call && !isfunction && HACCEPTCOMMA() ) call = RTLCALLFILECLOSE(filenumber(), false);
    closeparen(isfunction);
    return call;
}

static ASTNODEREC *namefunction() {
    HEXPECTLPAREN();
    ASTNODEREC *oldname = text();
    HEXPECTCOMMA();
    ASTNODEREC *newname = text();
    HEXPECTRPAREN();
    // The call wants the new name first, the reverse of the order in the source.
    return RTLCALLRENAME(newname, oldname, true);
}

static ASTNODEREC *namestmt() {
    bool inparens;
    // The operands may stand in parentheses together, as in NAME ("a", "b"), or the first may
    // merely begin with one. HFIRSTOPERAND tells which, and closeparen below takes the closing one
    // only in the first case.
    ASTNODEREC *oldname = HFIRSTOPERAND(inparens);
    if( !oldname ) {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        oldname = ASTCREATESTRLIT("");
    }
    // The statement takes AS or a comma between the names; the function takes only the comma.
    if( !LEXACCEPTTOKEN(KW_AS, LEXOPT_NOSUFFIX) && !HACCEPTCOMMA() ) ERRPOSTTOKEN(ERR_EXPECTED_AS);
    ASTNODEREC *newname = text();
    closeparen(inparens);
    return RTLCALLRENAME(newname, oldname, false);
}

// ---- SEEK and LOCK

static bool seekstmt() {
    ASTNODEREC *file = filenumber();
    HEXPECTCOMMA();
    return RTLCALLFILESEEK(file, integer());
}

static ASTNODEREC *seekfunction() {
    HEXPECTLPAREN();
    // The function asks for the position of a file, where the statement sets it. Its number is
    // read as a plain expression, without "#".
    ASTNODEREC *file = integer();
    HEXPECTRPAREN();
    return RTLCALLFILETELL(file);
}

static bool lockstmt(bool islock) {
    ASTNODEREC *file = filenumber();
    HEXPECTCOMMA();
    ASTNODEREC *first = integer();
    // LOCK #1, 5 TO 9 passes 5 and 9, and LOCK #1, 5 passes 5 and 0.
    ASTNODEREC *last = LEXACCEPTTOKEN(KW_TO, LEXOPT_NOSUFFIX) ? integer() : number(0);
    return RTLCALLFILELOCK(islock, file, first, last);
}

// ---- INPUT$

static ASTNODEREC *inputfunction(int token) {
    HEXPECTLPAREN();
    ASTNODEREC *count = integer();
    // Asking for an integer doesn't rule out text, so the type is checked here. After the error a
    // zero replaces the text, and the call can still be built.
    if( SYMBISSTRING(count->type) ) {  // input("Name? ")
        const ERRNOTE note([] { return std::string("INPUT \"...\", x asks for x"); });
        ERRPOSTTOKEN(ERR_ARGUMENT_TYPE_MISMATCH);
        ASTFREETREE(count);
        count = number(0);
    }
    ASTNODEREC *file = HACCEPTCOMMA() ? filenumber() : number(0);
    HEXPECTRPAREN();
    return RTLCALLFILESTRINPUT(count, file, token);
}

// ---- all of them

bool CFILESTATEMENT(int token) {
    // The keyword is passed here for all of them, so each parser begins with what stands behind
    // it. NAME is the default, as the other keywords sent here by `statementof` have their own
    // case.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    switch( token ) {
    case KW_OPEN:                 return OPENSTMT{ false }.read();
    case KW_CLOSE:                return closestmt(false);
    case KW_SEEK:                 return seekstmt();
    case KW_PUT:                  return CFILEPUTSTATEMENT(false);
    case KW_GET:                  return CFILEGETSTATEMENT(false);
    case KW_LOCK: case KW_UNLOCK: return lockstmt(token == KW_LOCK);
    default:                      return namestmt();
    }
}

ASTNODEREC *CFILEFUNCTION(int token) {
    // INPUT may be written with a "$", so the name is passed by HPASSFUNCNAME, which asks the
    // keyword whether it takes one.
    HPASSFUNCNAME(token);
    switch( token ) {
    case KW_OPEN:                 return OPENSTMT{ true }.read();
    case KW_CLOSE:                return closestmt(true);
    case KW_SEEK:                 return seekfunction();
    case KW_NAME:                 return namefunction();
    case KW_INPUT: case KW_WINPUT: return inputfunction(token);
    default:                      break;
    }
    // PUT and GET begin behind the parenthesis, so both parentheses are handled here. After a
    // fault their parsers stop in front of the closing one, and it is taken below as usual.
    HEXPECTLPAREN();
    ASTNODEREC *call = token == KW_PUT ? CFILEPUTSTATEMENT(true) : CFILEGETSTATEMENT(true);
    HEXPECTRPAREN();
    return call;
}
