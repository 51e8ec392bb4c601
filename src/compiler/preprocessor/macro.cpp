// Reading #DEFINE and #MACRO, and putting their texts in front of the input.

#include "preprocessor/macro.h"

#include "core/env.h"
#include "core/text.h"
#include "lexer/scan.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "preprocessor/body.h"
#include "preprocessor/pp.h"
#include "symbols/linker-name.h"

// Blanks have to come as tokens of their own here: take() copies them into the argument, and
// trim() later drops those at its two ends.
static constexpr unsigned ARG_OPTIONS = LEXOPT_BLANKS | LEXOPT_VERBATIM | LEXOPT_QUOTED | LEXOPT_NODOTS
                                        | LEXOPT_KEEPLINEEND;
// Bounds the depth of the native stack: an argument may hold another call, whose arguments are
// read before the outer reader goes on.
static constexpr int MAX_NESTED_CALLS = 1000;  // in the arguments of others

namespace {
// Parameters and body pieces of all macros. The lists in PPMACROPARAMS and PPMACROBODY link
// records that live here, so no record is freed singly.
struct MACROSTORE {
    POOLCHUNKTB<PPMACROPARAM> params;
    POOLCHUNKTB<PPMACROTOKEN> tokens;
};
}
static MACROSTORE store;

// Afterwards the tokens pointer of a macro with parameters leads nowhere; such a macro must not be
// expanded any more.
void PPMACROSHUTDOWN() {
    POOLCHUNKTEARDOWN(store.params);
    POOLCHUNKTEARDOWN(store.tokens);
}

// ---- definitions

static SYMBOLREC *newdefine(std::string_view name, DTYPE type) {
    // Defines go to the global namespace, wherever the directive stands.
    SYMBNSBASE &global = symb.globalns.ns;
    SYMBOLREC  *sym = SYMBNEWSYMBOL({ .kind = SYMB_DEFINE, .name = name, .type = type, .symtb = &global.symtb,
                                      .hashtb = &global.hashtb });
    // Callers fill in only what they have. The rest must be null or zero, because expansion tests
    // textproc, macroproc and emptyparens to choose its way.
    if( sym ) sym->define = {};
    return sym;
}

// The text is kept as a pointer and, in the symbol's length, a count of UTF-16 units; expandtext()
// puts the two together again. A null result means that the symbol could not be entered.
static SYMBOLREC *newtextdefine(std::string_view name, std::u16string_view text, DTYPE type, bool emptyparens,
                                PPTEXTPROC callback, unsigned flags) {
    SYMBOLREC *sym = newdefine(name, type);
    if( !sym ) return nullptr;
    sym->length             = int64_t(text.size());
    sym->define.text        = TXTKEEPW(text).data();
    sym->define.emptyparens = emptyparens;
    sym->define.flags       = flags;
    sym->define.textproc    = callback;
    return sym;
}

// With emptyparens and the default flags both X and X() are expanded: expandtext() refuses the
// bare name only under PPDEF_NEEDSPARENS.
SYMBOLREC *PPNEWTEXTDEFINE(std::string_view name, std::string_view text, bool emptyparens,
                           PPTEXTPROC callback, unsigned flags) {
    return newtextdefine(name, TXTWIDEN(text), DT_ZSTRING, emptyparens, callback, flags);
}

// Of the parameters only their number is stored. Their names matter while the body is read; its
// pieces then refer to them by index.
SYMBOLREC *PPNEWMACRODEFINE(std::string_view name, const PPMACROPARAMS &params,
                            const PPMACROBODY &body, unsigned flags) {
    SYMBOLREC *sym = newdefine(name, DT_NONE);
    if( !sym ) return nullptr;
    sym->define.params = params.count;
    sym->define.flags  = flags;
    sym->define.tokens = body.head;
    return sym;
}

// The name must come in capitals, as the list holds it; the comparison itself does not fold case.
const PPMACROPARAM *PPFINDMACROPARAM(const PPMACROPARAMS &params, std::string_view upper) {
    for( const PPMACROPARAM *param = params.head; param; param = param->next )
        if( param->name == upper ) return param;
    return nullptr;
}

// The index is the count before this parameter: the first gets 0, the second 1. It is also the
// argument's place in PPMACROARGS::text.
PPMACROPARAM *PPNEWMACROPARAM(PPMACROPARAMS &params, std::string_view name) {
    const std::string upper = TXTUPPERCOPY(name);
    if( PPFINDMACROPARAM(params, upper) ) return nullptr;
    PPMACROPARAM *param = POOLCHUNKTAKE(store.params);
    *param = { TXTKEEP(upper), params.count++, nullptr };
    (params.tail ? params.tail->next : params.head) = param;
    return params.tail = param;
}

// The new piece has parameter 0 and no text; the caller sets whichever its kind needs.
PPMACROTOKEN *PPNEWMACROTOKEN(PPMACROBODY &body, PPMACROTOKENKIND kind) {
    PPMACROTOKEN *token = POOLCHUNKTAKE(store.tokens);
    *token = { kind, 0, {}, nullptr };
    (body.tail ? body.tail->next : body.head) = token;
    return body.tail = token;
}

bool PPDELETEDEFINE(SYMBOLREC *define) {
    if( !define ) return false;
    SYMBFREESYMBOL(define);  // its texts and pieces go with the module's stores
    return true;
}

// ---- #DEFINE and #MACRO

namespace {
// What a new definition finds under its name.
struct DEFINENAME {
    // Becomes a generated label when something other than a define holds the name.
    std::string name;
    SYMBOLREC  *existing = nullptr;  // a define of the same name
};
}

// An old define is only noted here, since whether it conflicts depends on the new body. A
// redefinable symbol gives way with a warning. Anything else is an error, but the define goes on
// under a generated name, so that the rest of the directive is still read as usual.
static void checkname(DEFINENAME &target, SYMBOLREC *found) {
    if( !found ) return;
    if( found->kind == SYMB_DEFINE ) {
        target.existing = found;
    } else if( found->stats & STAT_REDEFINABLE ) {
        ERRWARNHERE(WARN_REDEFINITION_OF_INTRINSIC);
        // From here on the name no longer leads to the intrinsic, and the define can take it.
        SYMBDELFROMHASH(found);
    } else {
        ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, target.name);
        target.name = SYMBMAKELABELNAME();
    }
}

// A parameter may be called like a define or a keyword: its name is taken as written, neither
// expanded nor classified.
static constexpr unsigned PARAM_OPTIONS = LEXOPT_NODEFINE | LEXOPT_NOKEYWORD;

// Adds exactly one parameter, also after an error. A token that is no word is left where it is,
// for readparams() to judge.
static void readparam(PPMACROPARAMS &params) {
    if( LEXATWORD() ) {
        const std::string name = LEXTAKETEXT(PARAM_OPTIONS);
        if( PPNEWMACROPARAM(params, name) ) return;
        ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, name);
    } else {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
    }
    PPNEWMACROPARAM(params, SYMBMAKELABELNAME());  // so that calls still have the right number
}

// False: the list was too long, and nothing is defined.
static bool readparams(PPMACROPARAMS &params, bool &isvariadic) {
    // Starts on "(" and, when it returns true, normally ends on ")", which the caller passes with
    // the options that the body needs.
    LEXADVANCE(PARAM_OPTIONS);
    // An empty list leaves the count at 0, so the define becomes a text with emptyparens instead
    // of a macro with pieces.
    if( LEXTOKENID() == ')' ) return true;

    for( ;; ) {
        readparam(params);
        // Checked after adding: 31 parameters pass, and the 32nd gives up the definition.
        if( params.count > PP_MAXPARAMS ) {
            ERRPOSTTOKEN(ERR_TOO_MANY_PARAMETERS);
            HSKIPTOTOKEN(')', true);
            return false;
        }
        if( LEXTOKENID() != ',' ) break;
        LEXADVANCE(PARAM_OPTIONS);
    }
    // The dots belong to the last parameter, without a comma between: in (a, b...) it is b that
    // takes the remaining arguments. They come as three tokens, hence the look ahead by two.
    if( LEXTOKENID() == '.' && LEXAHEADID(1, PARAM_OPTIONS) == '.' && LEXAHEADID(2, PARAM_OPTIONS) == '.' ) {
        isvariadic = true;
        for( int i = 0; i < 3; i++ ) LEXADVANCE(PARAM_OPTIONS);
    }
    if( LEXTOKENID() != ')' ) {
        ERRPOSTTOKEN(ERR_EXPECTED_RPAREN);
        HSKIPTOTOKEN(')', false);
    }
    return true;
}

// The body is read before the old define is looked at, because the directive's text has to be
// consumed in either case. Defining a name again with the same text and type is accepted silently,
// and the old symbol stays.
static void definetext(const DEFINENAME &target, bool ismacro, bool emptyparens, unsigned flags) {
    std::u16string text = PPBODYTEXT(ismacro);
    // The type follows the width of the source, so equal texts from a wide and a narrow source
    // still count as different.
    DTYPE type = lex->wide ? DT_WSTRING : DT_ZSTRING;
    if( const SYMBOLREC *old = target.existing ) {
        bool same = old->define.params == 0 && old->type == type
                    && std::u16string_view(old->define.text, size_t(old->length)) == text;
        if( !same ) ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, target.name);
        return;
    }
    newtextdefine(target.name, text, type, emptyparens, nullptr, flags);
}

void PPPARSEDEFINE(bool ismacro) {
    // For #DEFINE a blank is a token, and it decides: "A(x)" has a parameter, while "A (x)" is a
    // define whose text is "(x)". For #MACRO blanks are passed over, so its list may stand apart
    // from the name.
    const unsigned options = ismacro ? LEXOPTS_RAW & ~unsigned(LEXOPT_BLANKS) : LEXOPTS_RAW;
    SYMBOLREC *parent;
    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_REPORT | NAMEOPT_CURRENTNS | NAMEOPT_NOFIELD);
    SYMBOLREC *found = chain ? chain->sym : nullptr;

    DEFINENAME target;
    target.name = LEXTOKENTEXT();
    if( !TXTISIDENTIFIER(target.name) ) return ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
    LEXADVANCE(options);
    if( LEXTOKENID() == '.' ) ERRPOSTTOKEN(ERR_IDENTIFIER_CANNOT_INCLUDE_PERIODS);
    checkname(target, found);

    // Parentheses are required at a call unless a "?" follows the name of a #MACRO.
    unsigned flags = PPDEF_NEEDSPARENS;
    if( lex->wide ) flags |= PPDEF_WIDE;
    if( ismacro && LEXTOKENID() == '?' ) {
        LEXADVANCE(options);
        flags &= ~unsigned(PPDEF_NEEDSPARENS);
    }

    PPMACROPARAMS params;
    const bool hasparens = LEXTOKENID() == '(';
    if( hasparens ) {
        bool isvariadic = false;
        if( !readparams(params, isvariadic) ) return;
        if( isvariadic ) flags |= PPDEF_VARIADIC;
        // Passes the ")" with blanks turned on again, also for #MACRO, as the body begins here.
        LEXADVANCE(LEXOPTS_RAW);
    } else if( !ismacro && LEXTOKENID() == ' ' ) {
        // The blank that separates name and text is not part of the text.
        LEXADVANCE(options);
    }
    // Without parameters the body is one text. The parentheses are remembered, so that "A()" and
    // "A" can be told apart at the use.
    if( !params.count ) return definetext(target, ismacro, hasparens, flags);
    // Unlike a text, a macro with parameters is not compared with the old define: any second
    // definition is an error.
    if( target.existing ) return ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, target.name);
    PPNEWMACRODEFINE(target.name, params, PPBODYPIECES(ismacro, params), flags);
}

// ---- expansion

// Macros in the rest of a false condition's line are read, not judged.
static void posterror(const SYMBOLREC *define, ERRMSGNUM error) {
    if( PPISSKIPPING() ) return;
    ERRPOSTAHEAD(error, "expanding: " + std::string(define->name));
}

// A literal that shows the text as it is. Line ends, which a file's name may hold, need escapes.
static void appendquoted(std::u16string &text, std::u16string_view inner) {
    // One line end switches the whole literal to the escaped form. Without any, a\b becomes
    // $"a\b"; with one, the same part is written a\\b.
    const bool isescaped = inner.find_first_of(u"\r\n") != inner.npos;
    text += isescaped ? u"!\"" : u"$\"";
    for( char16_t c : inner ) {
        // A quote is doubled in both forms: a"b gives $"a""b". A backslash is doubled only where
        // it would begin an escape.
        if( c == '"' || (c == '\\' && isescaped) ) text += c;
        if( c == '\r' ) text += u"\\r";
        else if( c == '\n' ) text += u"\\n";
        else text += c;
    }
    text += '"';
}

// "(" follows. Without PPDEF_NEEDSPARENS a blank before it makes it the first argument's.
static bool hasparens(const SYMBOLREC *define) {
    // The blanks are consumed even when the answer is no. The "(" itself stays for the caller to
    // drop.
    bool blanks = LEXPASSBLANKS();
    if( LEXTHISCHAR() != '(' ) return false;
    return !blanks || (define->define.flags & PPDEF_NEEDSPARENS);
}

// Without its parentheses, the name of a macro that needs them is another's: of a field or a procedure.
static bool isused(const SYMBOLREC *define) {
    const bool hasparams = define->define.params > 0 || define->define.emptyparens;
    return !hasparams || !(define->define.flags & PPDEF_NEEDSPARENS) || hasparens(define);
}

namespace {
// The arguments of one call, token by token.
class ARGREADER {
    SYMBOLREC   *define;
    PPMACROARGS &args;
    // The call was opened with "(". Otherwise it ends with its line, or at a separator that
    // belongs to the surrounding code.
    bool         parens;
    // Starts at 1 even without an opening parenthesis, so that one test finds the closing one that
    // is not the arguments' own.
    int          nesting = 1;
    // Stays below the number of parameters, because read() stops before it would step past the
    // last one.
    int          current = 0;
    TOKENREC     token;

    // As many arguments have begun as there are parameters. This matters without parentheses,
    // where the next comma may belong to the surrounding list.
    bool enough() const { return args.count >= define->define.params; }
    bool islast() const { return current == define->define.params - 1; }
    bool takescommas() const { return islast() && (define->define.flags & PPDEF_VARIADIC); }
    void add() { LEXAPPENDTEXT(args.text[size_t(current)], token); }
    // The first token that is not a blank makes the count 1; "m( )" therefore keeps 0, the empty
    // list.
    void count() { if( args.count == 0 ) args.count = 1; }

    enum OUTCOME { MORE, NEXTARG, DONE };

    // A comma in inner parentheses is text. Without outer ones, a macro with one parameter reads
    // "m a, b" as m with a, and hands the comma back. With parameters (x, rest...) "m(a, b, c)"
    // gives "a" and "b, c", and a count of 3.
    OUTCOME comma() {
        if( nesting > 1 ) {
            add();
            return MORE;
        }
        if( !parens && !(define->define.flags & PPDEF_VARIADIC) && enough() ) {
            putback = ',';
            return DONE;
        }
        // Lets an empty first argument count: "m(,b)" goes from 0 to 1 here and to 2 in the next
        // line.
        count();
        args.count++;
        if( !takescommas() ) return NEXTARG;
        add();
        return MORE;
    }

    OUTCOME closeparen() {
        if( --nesting > 0 ) {
            add();
            return MORE;
        }
        // Without an opening parenthesis this one closes something around the call, as in "(m a)".
        if( !parens ) putback = ')';
        return DONE;
    }

    OUTCOME endofline() {
        if( parens ) posterror(define, ERR_EXPECTED_RPAREN);
        return DONE;
    }

    // The comment of a line is no argument, whatever it says.
    OUTCOME comment() {
        LEXPASSRESTOFLINE();
        return DONE;
    }

    OUTCOME take() {
        LEXSCANTOKEN(token, ARG_OPTIONS);
        // Handled before the switch, since a blank is kept in the text but does not begin an
        // argument.
        if( token.id == ' ' ) {
            add();
            return MORE;
        }
        switch( int(token.id) ) {
        case '(':  nesting++; count(); add(); return MORE;
        case ')':  return closeparen();
        case ',':  return comma();
        case TK_EOL: case TK_EOF: return endofline();
        case TK_STMTSEP:
            // Within parentheses a separator or a comment sign is ordinary text; without them it
            // ends the call.
            if( parens ) break;
            putback = ':';
            return DONE;
        case TK_COMMENT: case KW_REM:
            if( parens ) break;
            return comment();
        default:
            break;
        }
        count();
        add();
        return MORE;
    }

    // Removes blanks at the two ends only; those inside an argument stay as they were collected.
    void trim() {
        std::u16string &text = args.text[size_t(current)];
        size_t first = text.find_first_not_of(u' ');
        if( first == text.npos ) return text.clear();
        text = text.substr(first, text.find_last_not_of(u' ') - first + 1);
    }

public:
    char16_t putback = 0;  // ended the arguments, and belongs to what follows

    ARGREADER(SYMBOLREC *define, PPMACROARGS &args, bool parens) : define(define), args(args), parens(parens) {}

    // Fills one argument per round. It ends at the call's end or at a comma that no parameter is
    // left for; after an error, too, the scanner has passed what was written as arguments.
    void read() {
        for( ;; ) {
            OUTCOME outcome;
            while( outcome = take(), outcome == MORE ) {}
            trim();
            bool last = islast();
            if( outcome == NEXTARG && last ) {
                posterror(define, ERR_ARGUMENT_COUNT_MISMATCH);
                while( take() != DONE ) {}  // one that it has no parameters for
                return;
            }
            if( outcome == DONE ) {
                // With three parameters "m(a)" lacks two. Under PPDEF_VARIADIC one may be missing,
                // namely the last, whose text is then empty.
                int missing = define->define.params - 1 - current;
                bool excused = missing == 1 && (define->define.flags & PPDEF_VARIADIC);
                if( missing > 0 && !excused ) posterror(define, ERR_ARGUMENT_COUNT_MISMATCH);
                return;
            }
            current++;
        }
    }
};
}

// Characters that the expansion of a macro in the file may come to
static constexpr size_t MAX_EXPANSION = size_t(1) << 26;

// A text of the macro's own. Sources with a byte-order mark have characters, others the bytes of UTF-8.
static void appendown(std::u16string &to, const SYMBOLREC *define, std::u16string_view text) {
    // A narrow text holds one byte of UTF-8 in each unit. The character U+00E9 is one unit in a
    // wide define and the two units C3 A9 in a narrow one, so it is converted when define and
    // source differ. Pure ASCII is the same in both.
    const bool iswide  = define->define.flags & PPDEF_WIDE;
    const auto isascii = [](char16_t c) { return c < 0x80; };
    if( iswide == lex->wide || !TXTISUTF8() || std::ranges::all_of(text, isascii) ) to += text;
    else to += lex->wide ? TXTDECODE(TXTNARROW(text)) : TXTWIDEN(TXTTOUTF8(text));
}

// The text comes from the macro's callback, or from its pieces in order. A callback that sets an
// error yields an empty text, and the name still counts as consumed.
static std::u16string substitute(SYMBOLREC *define, PPMACROARGS &args) {
    if( define->define.macroproc ) {
        // In a skipped line the arguments have been passed already, which is all that is needed
        // there.
        if( PPISSKIPPING() ) return {};
        int error = 0;
        std::u16string text = define->define.macroproc(args, error);
        if( !error ) return text;
        posterror(define, ERRMSGNUM(error));
        return {};
    }

    std::u16string text;
    for( const PPMACROTOKEN *token = define->define.tokens; token; token = token->next ) {
        if( text.size() > MAX_EXPANSION ) break;  // reported where it is counted
        switch( token->kind ) {
        case PPMACRO_TEXT:  appendown(text, define, token->text); break;
        // Not converted by appendown(): the argument was collected from the current input and has
        // its width already.
        case PPMACRO_PARAM: text += args.text[size_t(token->param)]; break;
        case PPMACRO_STRINGIZED:
            if( args.text[size_t(token->param)].empty() ) text += u"\"\"";
            else appendquoted(text, args.text[size_t(token->param)]);
            break;
        }
    }
    return text;
}

// Calls in skipped lines pass, so that their arguments are consumed without a report.
static bool isallowed(const SYMBOLREC *define) {
    if( !(define->define.flags & PPDEF_REFUSED) || PPISSKIPPING() ) return true;
    ERRPOSTAHEAD(ERR_UNSUPPORTED_STATEMENT_IN_GCC_MODE, "use CVA_START and CVA_ARG");
    return false;
}

static void droprestofline() {
    // Unwinds the expansions from the innermost outwards. The last position taken is the one
    // behind the outermost macro's use, so the line dropped below is the source's own.
    while( lex->pendings ) {
        lex->pos = lex->pending[--lex->pendings].resume;
    }
    lex->activedefine = nullptr;
    LEXPASSRESTOFLINE();
}

// Each call reads again what those in its arguments have become.
static void readargs(SYMBOLREC *define, ARGREADER &reader) {
    // Shared by all calls, since each nested one comes back through here while the outer is still
    // reading. When the limit is reached the rest of the line is dropped, and this call goes on
    // with empty arguments.
    static int depth;
    if( depth == MAX_NESTED_CALLS ) {
        posterror(define, ERR_RECURSION_LEVEL_TOO_DEEP);
        return droprestofline();
    }
    depth++;
    reader.read();
    depth--;
}

// False: the name is none of this macro's uses.
static bool expandcall(SYMBOLREC *define, std::u16string &text) {
    bool parens = hasparens(define);
    // Nothing but blanks has been consumed so far, so the scanner can still treat the name as an
    // ordinary one.
    if( !parens && (define->define.flags & PPDEF_NEEDSPARENS) ) return false;
    if( !isallowed(define) ) return false;

    lex->afterblank = false;
    if( parens ) LEXDROPCHAR();
    // Every parameter has its string from the start. An argument that is missing stays empty, and
    // substitute() can index by any parameter.
    PPMACROARGS args{ std::vector<std::u16string>(size_t(define->define.params)), 0 };
    ARGREADER reader(define, args, parens);
    readargs(define, reader);
    text = substitute(define, args);
    // The reader has already consumed this separator. Put behind the text it is scanned next: "m
    // a, b" gives the text of m with a, then the comma.
    if( reader.putback ) text += reader.putback;
    return true;
}

// A callback's value comes first and ignores parentheses. Otherwise the stored text is used, after
// the "()" that the define may ask for. False leaves the name unexpanded.
static bool expandtext(SYMBOLREC *define, std::u16string &text) {
    if( define->define.textproc ) {
        std::u16string value;
        // The callback returns bytes. They are widened one by one, and appendown() then decodes
        // them if source and define differ in width.
        appendown(value, define, TXTWIDEN(define->define.textproc()));
        if( define->define.flags & PPDEF_QUOTED ) appendquoted(text, value);
        else text = value;
        return true;
    }
    if( define->define.emptyparens ) {
        if( hasparens(define) ) {
            lex->afterblank = false;
            LEXDROPCHAR();
            LEXPASSBLANKS();
            // Without the ")" the error is reported, but the text is still put in.
            if( LEXTHISCHAR() == ')' ) LEXDROPCHAR();
            else posterror(define, ERR_EXPECTED_RPAREN);
        } else if( define->define.flags & PPDEF_NEEDSPARENS ) {
            return false;
        }
    }
    appendown(text, define, { define->define.text, size_t(define->length) });
    return true;
}

static void postrecursion() {
    if( !PPISSKIPPING() ) ERRPOSTAHEAD(ERR_RECURSIVE_DEFINE_NOT_ALLOWED, {});
}

// Macros that name each other twice double with each step.
static bool istoolong(const std::u16string &text) {
    // With no expansion pending the scanner reads the source itself, and a new sum begins.
    if( lex->pendings == 0 ) lex->expanded = 0;
    // The extra 1 makes empty texts count as well, so macros that only name each other also reach
    // the limit.
    lex->expanded += text.size() + 1;
    return lex->expanded > MAX_EXPANSION;
}

bool PPSTARTEXPANSION(SYMBOLREC *define, SYMBOLREC *active, int level) {
    // In the rest of a false condition's line, what the texts of macros name is not expanded.
    if( PPISSKIPPING() && level > 0 ) return false;
    // A macro met directly in its own text is found here. Recursion through other macros shows
    // further down, when LEXPUTINFRONT refuses the text.
    if( define == active ) {
        if( !isused(define) ) return false;
        postrecursion();
        LEXPASSRESTOFLINE();  // the macro's own: its next ones may end the blocks that it has opened
        return true;
    }
    std::u16string text;
    // Only a use that was consumed gives a text; for all others the scanner keeps the name as it
    // stands.
    if( !(define->define.params ? expandcall(define, text) : expandtext(define, text)) ) return false;
    // Tested before the text goes in front, so an oversized one is never scanned. Returning true
    // makes the scanner go on behind the dropped line.
    if( istoolong(text) ) {
        ERRPOSTAHEAD(ERR_MACRO_TEXT_TOO_LONG, {});
        droprestofline();
        return true;
    }
    if( !LEXPUTINFRONT(text, level + 1, define) ) {
        postrecursion();
        droprestofline();
        return true;
    }
    return true;
}
