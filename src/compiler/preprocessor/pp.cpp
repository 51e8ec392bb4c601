// Directives and conditional compilation.
//
// A directive runs within the token getter that met its "#". Until its line ends the context's count of
// directives is above zero: no "#" starts another one then, and nothing reaches the preprocessed output.

#include "preprocessor/pp.h"

#include "ast/const.h"
#include "ast/tree.h"
#include "core/core.h"
#include "core/env.h"
#include "core/error.h"
#include "core/habits.h"
#include "core/text.h"
#include "parser/declarations/decl.h"
#include "parser/declarations/type.h"
#include "parser/expressions/atom.h"
#include "parser/expressions/expr.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "preprocessor/body.h"
#include "preprocessor/include.h"
#include "preprocessor/macro.h"
#include "preprocessor/pragma.h"
#include "symbols/keyword.h"

// Conditions beyond this number are still counted, but have no entry in the table.
static constexpr int MAX_CONDITIONS = 64;

namespace {
struct CONDITION {
    bool taken;    // a branch was compiled, or is being compiled
    // After #ELSE neither another #ELSE nor an #ELSEIF may follow.
    bool haselse;
};

// One state serves all files: an included file goes on counting from the depth of the file that
// names it. PPENDFILE() therefore compares with a given depth and not with zero.
struct PPSTATE {
    SYMBOLREC ns;                           // of the directives' words; entered nowhere
    std::vector<SYMBOLREC *> words;
    int       depth;                        // open conditions, also those beyond the table
    // Indexed by depth, from 1 to MAX_CONDITIONS; entry 0 is not used, hence the extra one.
    CONDITION conditions[MAX_CONDITIONS + 1];
    bool      skipping;
};
}
static PPSTATE pp;

// Has to be set before the first #CMDLINE is read, as applycmdline() calls it without a test.
void (*PPAPPLYOPTIONS)(std::string_view options);

// ---- life cycle

namespace {
struct DIRECTIVE {
    const char *name;
    PPKEYWORD   id;
};
}
// The table serves twice: PPSETUP() makes the keywords from it, and correctdirective() searches it
// for the word that was meant. There the first row that fits wins, so the order of the rows
// matters.
static constexpr DIRECTIVE directives[] = {
    { "IF", PPKW_IF },           { "IFDEF", PPKW_IFDEF },       { "IFNDEF", PPKW_IFNDEF },
    { "ELSE", PPKW_ELSE },       { "ELSEIF", PPKW_ELSEIF },     { "ENDIF", PPKW_ENDIF },
    { "DEFINE", PPKW_DEFINE },   { "UNDEF", PPKW_UNDEF },       { "MACRO", PPKW_MACRO },
    { "ENDMACRO", PPKW_ENDMACRO }, { "INCLUDE", PPKW_INCLUDE }, { "LIBPATH", PPKW_LIBPATH },
    { "INCLIB", PPKW_INCLIB },   { "PRAGMA", PPKW_PRAGMA },     { "PRINT", PPKW_PRINT },
    { "ERROR", PPKW_ERROR },     { "LINE", PPKW_LINE },         { "LANG", PPKW_LANG },
    { "ASSERT", PPKW_ASSERT },   { "CMDLINE", PPKW_CMDLINE },   { "DUMP", PPKW_DUMP },
    { "ODUMP", PPKW_ODUMP },     { "LOOKUP", PPKW_LOOKUP },
};

// Builds a namespace that holds nothing but the directives' words, so they stay ordinary names
// elsewhere. PPDIRECTIVEHOOK() hands it to the scanner.
void PPSETUP() {
    pp.ns = {};
    pp.ns.kind = SYMB_NAMESPACE;
    pp.ns.type = DT_NAMESPACE;
    pp.ns.ns.symtb.owner = &pp.ns;
    pp.ns.ns.hashtb.owner = &pp.ns;
    HASHSETUP(pp.ns.ns.hashtb.names);
    for( const DIRECTIVE &row : directives ) {
        SYMBOLREC *word = SYMBNEWKEYWORD(row.name, TOKENID(row.id), TKCLASS_KEYWORD, &pp.ns.ns.hashtb);
        // If one word cannot be made, those after it are left out too.
        if( !word ) break;
        pp.words.push_back(word);
    }
    pp.depth = 0;
    pp.skipping = false;
    PPPRAGMASETUP();
}

void PPSHUTDOWN() {
    for( SYMBOLREC *word : pp.words ) SYMBFREESYMBOL(word);
    // Keeps a later shutdown from freeing the same words again; PPSETUP() appends to this list.
    pp.words.clear();
    pp.ns.ns.hashtb.names = {};
}

bool PPISSKIPPING() { return pp.skipping; }
int PPCONDDEPTH() { return pp.depth; }

// Takes the depth that was open when the file began. Skipping that is still on means that the file
// ended inside a false block; it is turned off, so that the text that follows is not taken as
// skipped.
void PPENDFILE(int depth) {
    if( pp.skipping || pp.depth != depth ) ERRPOSTTOKEN(ERR_EXPECTED_PP_ENDIF);
    pp.skipping = false;
}

// ---- names and texts behind a directive

void PPPOSTBLOCKERROR(std::string_view detail) {
    ERRPOSTLINE(HINMODULECODE() ? ERR_ILLEGAL_INSIDE_COMPOUND_STATEMENT : ERR_ILLEGAL_INSIDE_FUNCTIONS, detail);
}

// Looking up a name passes it, whatever it is: the end of the line must not get there.
static bool hasname() {
    if( LEXTOKENID() != TK_EOL && LEXTOKENID() != TK_EOF && !PPISCOMMENT(LEXTOKEN()) ) return true;
    ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
    return false;
}

// Names that open files are UTF-8, whatever the source is written in.
static std::string takefilename() {
    const TOKENREC &token = LEXTOKEN();
    if( token.type != DT_WSTRING ) return LEXTAKETEXT();

    // The name is copied out first, because LEXADVANCE() replaces the token that the reference
    // stands for.
    std::string name = TXTTOUTF8(token.wtext);
    LEXADVANCE();
    return name;
}

// ---- conditional compilation

// The directive is still the current token: the first word is read like all others of the condition.
static bool PPCONDVALUE() {
    // Lasts until the function returns, and so covers the reading of the first word as well as the
    // whole expression.
    EXPRCONTEXT context(EXPR_PREPROCESSOR);
    LEXADVANCE();
    ASTNODEREC *expr = CEXPRMAIN();
    if( !expr ) {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        return false;
    }
    bool value = false;
    // "2 - 2" is false and "-1" is true. A string literal is accepted without a report but counts
    // as false; anything else that is not constant is an error and false.
    if( expr->kind == NODE_CONST ) value = !ASTCONSTISZERO(expr);
    else if( !ASTLITSTRSYMOF(expr) ) ERRPOSTTOKEN(ERR_EXPECTED_CONSTANT);
    ASTFREETREE(expr);
    return value;
}

// Skipping and branching call each other: the #ELSEIF that ends one false block may begin the
// next.
static void PPSKIPFALSEBLOCK();

static bool conditionof(int word) {
    if( word == PPKW_IF ) return PPCONDVALUE();
    // The name must not be expanded: with A defined as 1, #IFDEF A would otherwise look up the 1.
    LEXADVANCE(LEXOPT_NOSUFFIX | LEXOPT_NODEFINE);
    // A missing name makes #IFDEF and #IFNDEF alike false, so the block is skipped.
    if( !hasname() ) return false;
    SYMBOLREC *parent = nullptr;
    bool isdefined = CNAMEDSYMBOL(parent) != nullptr;
    // For an undefined name #IFNDEF compares false with false, which gives true.
    return isdefined == (word == PPKW_IFDEF);
}

static void PPCONDOPEN() {
    bool value = conditionof(LEXTOKENID(LEXOPT_DIRECTIVE));
    // The depth also rises past the table, so that each #ENDIF still finds its condition. The
    // block is then read on with reports muted.
    if( ++pp.depth > MAX_CONDITIONS ) {
        ERRPOSTLINE(ERR_RECURSION_LEVEL_TOO_DEEP, {});
        ERRMUTE();
        return;
    }
    // The entry must stand before skipping begins, since the #ELSE that ends the skipping reads
    // it.
    pp.conditions[pp.depth] = { value, false };
    if( !value ) PPSKIPFALSEBLOCK();
}

// Reached in two ways: from a compiled block, whose remaining branches are now skipped, or from
// endsskipping(), where this branch may be the one to compile.
static void PPCONDBRANCH() {
    // These conditions have no entry to read, so only the directive's line is passed.
    if( pp.depth > MAX_CONDITIONS ) return HSKIPTOTOKEN(TK_EOL);
    CONDITION &condition = pp.conditions[pp.depth];
    if( pp.depth == 0 || condition.haselse ) {
        ERRPOSTTOKEN(pp.depth == 0 ? ERR_ILLEGAL_OUTSIDE_COMPOUND_STATEMENT : ERR_SYNTAX_ERROR);
        return HSKIPTOTOKEN(TK_EOL);
    }

    bool wastaken = condition.taken, value = true;
    const int word = LEXTOKENID(LEXOPT_DIRECTIVE);
    if( word == PPKW_ELSEIF ) {
        // The condition is read even if an earlier branch was taken; its value then changes
        // nothing.
        value = PPCONDVALUE();
    } else {
        LEXADVANCE(LEXOPT_NOSUFFIX);
        condition.haselse = true;
    }

    // In #IF 0, #ELSEIF 1, #ELSE the second branch sets taken, and the third is skipped although
    // its value is true.
    if( !wastaken && value ) condition.taken = true;
    else PPSKIPFALSEBLOCK();
}

static void PPCONDCLOSE() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // An #ENDIF too many leaves the depth at 0 and never makes it negative.
    if( pp.depth == 0 ) ERRPOSTTOKEN(ERR_ILLEGAL_OUTSIDE_COMPOUND_STATEMENT);
    else pp.depth--;
}

static void PPASSERTION() {
    if( !PPCONDVALUE() ) ERRPOSTLINE(ERR_ASSERT_CONDITION_FAILED, {});
}

// Only "#" counts where text is skipped: what else it holds may be of any language.
constexpr unsigned SKIPPED_TEXT = LEXOPT_QUIET | LEXOPT_NODEFINE;

// Finishes the line of the condition itself, then moves to the first token of the next one, read
// as skipped text. At the end of the file it stays where it is.
static void passconditionline() {
    CREMARK();
    HLISTLINE();
    if( LEXTOKENID() != TK_EOL ) {
        ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
        HSKIPTOTOKEN(TK_EOL);
    }
    if( LEXTOKENID() == TK_EOL ) LEXADVANCE(SKIPPED_TEXT);
}

// True when the directive ended the block that is being skipped.
static bool endsskipping(int &level) {
    // The level counts nested conditions inside the skipped text. It equals pp.depth as long as
    // the scanner is in the false block itself.
    LEXADVANCE(LEXOPT_DIRECTIVE | SKIPPED_TEXT);
    int word = LEXTOKENID();
    switch( word ) {
    case PPKW_IF: case PPKW_IFDEF: case PPKW_IFNDEF:
        level++;
        return false;
    case PPKW_ELSE: case PPKW_ELSEIF:
        if( level > pp.depth ) return false;
        // Must be off before the branch is judged: macros in the condition of an #ELSEIF report
        // errors again, and PPCONDBRANCH() may turn skipping on anew.
        pp.skipping = false;
        PPCONDBRANCH();
        return true;
    case PPKW_ENDIF:
        // Compared first and lowered afterwards. At depth 1 with one nested #IF the level is 2:
        // the first #ENDIF takes it to 1 and skipping goes on, the second one ends the block.
        if( level-- > pp.depth ) return false;
        pp.skipping = false;
        PPCONDCLOSE();
        return true;
    default:
        return false;
    }
}

static void PPSKIPFALSEBLOCK() {
    // Set before the rest of the line is read, so that macros there raise no errors.
    pp.skipping = true;
    passconditionline();
    for( int level = pp.depth;; ) {
        // Only the first token of a line is looked at. The rest is discarded unread, so a "#"
        // further on does nothing.
        int first = LEXTOKENID();
        if( first == TK_EOF ) return;  // PPENDFILE reports it
        if( first == '#' && endsskipping(level) ) return;
        LEXDISCARDLINE();
        LEXADVANCE(SKIPPED_TEXT);
    }
}

// ---- directives

static bool isliteral() {
    if( LEXTOKENCLASS() == TKCLASS_STRING ) return true;
    ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    return false;
}

static void include() {
    bool once = LEXACCEPTWORD("ONCE", LEXOPT_NOSUFFIX);
    if( !isliteral() ) return ERRPASSOVERNAMES();
    // Taking the name also moves on to what follows it, so that token is already waiting when the
    // included file has been parsed.
    std::string name = takefilename();
    COREINCLUDESOURCE(name, once);
}

static void echotoken(std::string_view directive) {
    if( !env.preprocessed ) return;
    LEXPPOUTTEXT(directive);
    // Keeps the word and the name apart in the output.
    LEXTOKEN().afterblank = true;
    LEXPPOUTTOKEN();
}

static std::string takeechoedname(std::string_view directive) {
    std::string name = takefilename();
    if( env.preprocessed ) LEXPPOUTTEXT(std::string(directive) + " \"" + name + '"');
    return name;
}

static void linklibrary() {
    if( isliteral() ) CORELIBRARYADD(takeechoedname("#inclib"));
}

static void librarypath() {
    if( isliteral() ) CORELIBPATHADD(takeechoedname("#libpath"));
}

static void undefine() {
    if( !hasname() ) return;
    SYMBOLREC *parent;
    // The name stays the current token, as the errors and the echo below need it; the LEXADVANCE
    // at the end passes it. A name that is not found is no error.
    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_KEEPTOKEN);
    if( SYMBOLREC *sym = chain ? chain->sym : nullptr ) {
        if( SYMBNAMESPACEOF(sym) != &symb.globalns ) {
            ERRPOSTTOKEN(ERR_SYMBOLS_INSIDE_NAMESPACES_CANNOT_BE_REMOVED);
        } else if( sym->stats & STAT_CANTUNDEF ) {
            ERRPOSTTOKEN(ERR_SYMBOL_CANNOT_BE_UNDEFINED);
        } else {
            if( sym->kind != SYMB_DEFINE ) echotoken("#undef");
            SYMBUNDEFINE(sym);
        }
    }
    LEXADVANCE();
}

static void setline() {
    if( LEXTOKENCLASS() != TKCLASS_NUMBER ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return HSKIPTOTOKEN(TK_EOL);
    }
    // Reading the number moves to the next token, which may be the file's name.
    lex->line = int(HCONSTINTOF(CNUMBERTOKEN(), DT_LONG));
    if( LEXTOKENCLASS() == TKCLASS_STRING ) CORESETSOURCENAME(takefilename());
}

static void setdialect() {
    if( !isliteral() ) return;
    int lang = CORELANGFROMNAME(LEXTOKENTEXT());
    if( lang == LANGID_NONE ) {
        ERRPOSTTOKEN(ERR_INVALID_LANG);
    } else {
        // Written out before the option is changed, and under the dialect's own name instead of
        // the spelling in the source.
        if( env.preprocessed ) LEXPPOUTTEXT("#lang \"" + std::string(CORELANGNAME(lang)) + "\"");
        COREOPTIONDIRECTIVE(OPT_LANG, lang);
    }
    LEXADVANCE();
}

static void endcmdline() {
    CORERESTARTACCEPT(RESTART_MODULE | RESTART_BUILD);
    // Once a restart is accepted this pass will be repeated, so its further errors are of no use.
    if( env.restartaccepted & (RESTART_MODULE | RESTART_BUILD) ) ERRMUTE();
}

// The tests go from errors to silent exits: inside a block it is an error, and outside the first
// module or when the option forbids it a warning. After a restart the options are in force
// already, and applying them again would ask for the next restart.
static void applycmdline(std::string_view text) {
    constexpr unsigned restarts = RESTART_MODULE | RESTART_BUILD;
    if( env.place.scope > 0 ) return PPPOSTBLOCKERROR();
    if( env.modulenumber != 1 || COREOPTIONGET(OPT_NO_CMDLINE) ) return ERRWARNHERE(WARN_CMDLINE_IGNORED);
    if( env.restartdone & restarts ) return;
    // a #lang in the line above has ended this pass; the next one applies the options
    if( env.restartaccepted ) return;

    size_t first = text.find_first_not_of(' '), last = text.find_last_not_of(' ');
    // The test for npos is needed, since substr() throws for a start behind the end. Only this
    // trimmed copy in small letters is compared, so " -END " works; other options are handed on
    // exactly as written.
    std::string word = first == text.npos ? "" : TXTLOWERCOPY(text.substr(first, last - first + 1));
    if( word == "-end" ) {
        endcmdline();
    } else if( word == "-restart" ) {
        // The restart is requested before endcmdline() accepts it.
        CORERESTARTREQUEST(RESTART_BUILD);
        endcmdline();
    } else {
        PPAPPLYOPTIONS(text);
    }
}

static void commandline() {
    // Options come too late once a statement was seen. The directive is then passed with a
    // warning, and its argument is not examined.
    if( parser.stmtseen ) {
        ERRWARNHERE(WARN_CMDLINE_IGNORED);
        if( LEXTOKENID() == TK_EOL ) return;
    } else {
        if( !isliteral() ) return;
        std::string text(LEXTOKENTEXT());
        if( env.preprocessed ) LEXPPOUTTEXT("#cmdline \"" + text + "\"");
        applycmdline(text);
    }
    LEXADVANCE();
}

// As a console shows it: bytes as they stand, or the characters in UTF-8.
static std::string messagetext() {
    const std::u16string text = PPBODYTEXT(false);
    return lex->wide ? TXTTOUTF8(text) : TXTNARROW(text);
}

static void posterrortext() {
    ERRPOSTLINE(ERR_USER_MESSAGE, messagetext(), ERRLINE_CURRENT, ERRFORM_COMMA);
    env.stmtcount++;  // a later report on this line is no repeat
}

static void print() {
    // The message is an argument and not the format, so a percent sign in it is printed as it is.
    printf("%s\n", messagetext().c_str());
}

// "#marco" is reported, and read as the directive that was meant.
static void correctdirective() {
    // A known directive has another token class and is left alone, as are numbers and signs.
    if( LEXTOKENCLASS(LEXOPT_DIRECTIVE) != TKCLASS_IDENTIFIER ) return;
    const std::string written = TXTUPPERCOPY(LEXTOKENTEXT());
    for( const DIRECTIVE &row : directives ) {
        if( !TXTISMISSPELT(written, row.name) ) continue;
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        // Only the id changes. rundirective() reads it from the same token and goes on as if the
        // word had been spelt right.
        LEXTOKEN().id = TOKENID(row.id);
        return;
    }
}

// Each case reads the next token with the options that its directive needs. Conditions and #ASSERT
// do not advance here: their functions still need the directive's own word, or read what follows
// in their own way.
static void rundirective(int word) {
    // Without LEXOPT_NODEFINE, #UNDEF A would get the text of A in place of its name.
    constexpr unsigned nameoptions = LEXOPT_NOSUFFIX | LEXOPT_NODEFINE;
    switch( word ) {
    case PPKW_IF: case PPKW_IFDEF: case PPKW_IFNDEF: return PPCONDOPEN();
    case PPKW_ELSE: case PPKW_ELSEIF:                return PPCONDBRANCH();
    case PPKW_ENDIF:                                 return PPCONDCLOSE();
    case PPKW_DEFINE:  LEXADVANCE(nameoptions); return PPPARSEDEFINE(false);
    case PPKW_MACRO:   LEXADVANCE(nameoptions); return PPPARSEDEFINE(true);
    case PPKW_UNDEF:   LEXADVANCE(nameoptions); return undefine();
    // these two show a literal with its quotes
    case PPKW_PRINT:   LEXADVANCE(LEXOPT_NOSUFFIX | LEXOPT_QUOTED | LEXOPT_VERBATIM); return print();
    case PPKW_ERROR:   LEXADVANCE(LEXOPT_NOSUFFIX | LEXOPT_QUOTED | LEXOPT_VERBATIM); return posterrortext();
    case PPKW_ASSERT:                                return PPASSERTION();
    case PPKW_INCLUDE: LEXADVANCE(LEXOPT_NOSUFFIX); return include();
    case PPKW_INCLIB:  LEXADVANCE(LEXOPT_NOSUFFIX); return linklibrary();
    case PPKW_LIBPATH: LEXADVANCE(LEXOPT_NOSUFFIX); return librarypath();
    case PPKW_PRAGMA:  LEXADVANCE(LEXOPT_NOSUFFIX); return PPPRAGMASTMT();
    case PPKW_LINE:    LEXADVANCE(LEXOPT_NOSUFFIX); return setline();
    case PPKW_LANG:    LEXADVANCE(LEXOPT_NOSUFFIX); return setdialect();
    case PPKW_CMDLINE: LEXADVANCE(LEXOPT_NOSUFFIX); return commandline();
    default: {
        const bool    isremark = LEXTOKEN().afterblank || LEXTOKENID() == TK_EOL;  // "# why"
        // The note lives to the end of this block, so it is in place while the error below is
        // reported.
        const ERRNOTE note([isremark] { return std::string(isremark ? NOTE_COMMENT : ""); });
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        ERRPASSOVERNAMES();
    }
    }
}

static void PPDISPATCHDIRECTIVE() {
    correctdirective();
    rundirective(LEXTOKENID(LEXOPT_DIRECTIVE));
    // After a skipped block the current line is that of the #ELSE, #ELSEIF or #ENDIF which ended
    // it, so this check applies to that line.
    CREMARK();
    HLISTLINE();
    if( LEXTOKENID() == TK_EOL || LEXTOKENID() == TK_EOF ) return;
    ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
    HSKIPTOTOKEN(TK_EOL);
}

void PPDIRECTIVEHOOK() {
    // Reading on inside a directive comes through the token getter again; a "#" found there must
    // not start a second one.
    if( lex->directives ) return;
    // A directive has to be the first thing on its line, or in the input.
    if( lex->previd != TK_EOL && lex->previd != TK_NONE ) return;
    // Raised before the next token is read and lowered when the line is done; the two must stay
    // paired, or later directives would be ignored.
    lex->directives++;
    lex->directivens = &pp.ns;
    env.stmtcount++;  // its reports are no repeats of one on the line before
    LEXADVANCE(LEXOPT_DIRECTIVE);
    PPDISPATCHDIRECTIVE();
    lex->directives--;
}
