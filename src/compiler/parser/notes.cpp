/*
 * Builds the explanations that go along with error messages: what a foreign word is called in this
 * language, how a missing declaration would read, or which procedure or constructor a use failed
 * to match. A note is worked out from the current token, the tokens around it and the shared
 * parser state, so it must be asked for while the parser still stands at the faulty place. Most
 * functions return text, empty when there is nothing useful to say; the HPOST ones wrap such text
 * in an ERRNOTE and post the error while it is in scope. General notes build on narrower ones:
 * unknown names fall back on the word table, compound assignments on the operand note, and
 * constructors on the overload note.
 */
#include "parser/notes.h"

#include "core/env.h"
#include "core/habits.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/declarations/type.h"
#include "parser/expressions/expr.h"
#include "parser/recovery.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/proc.h"
#include "symbols/signature.h"
#include "symbols/struct.h"
#include "symbols/text.h"

#include <algorithm>

// ---- words of other languages

// The dialects of old listings have no VAR, nor all else that these notes recommend.
static bool isolddialect() { return !CORELANGHAS(LANG_VAR); }

namespace {
// The place is half of the key in the table below: FLOAT means something only as a type and MAX
// only before a parenthesis, so a word used elsewhere gets no misleading advice.
enum WORDPLACE { STATEMENT, VALUE, FUNCTION, TYPENAME };
}

// Place and word must both match, and an empty view means that no row does. The views point to
// literals in a static table, so callers may keep them.
static std::string_view meantby(WORDPLACE place, std::string_view word) {
    static constexpr struct { WORDPLACE place; std::string_view elsewhere, here; } words[] = {
        { STATEMENT, "BREAK",     "EXIT FOR, DO, WHILE or SELECT" },
        { STATEMENT, "CLASS",     "TYPE" },
        { STATEMENT, "DEF",       "SUB or FUNCTION" },
        { STATEMENT, "EACH",      "i as integer = lbound(a) to ubound(a)" },
        { STATEMENT, "ECHO",      "PRINT" },
        { STATEMENT, "ELIF",      "ELSEIF" },
        { STATEMENT, "ELSIF",     "ELSEIF" },
        { STATEMENT, "FUNC",      "SUB or FUNCTION" },
        { STATEMENT, "IMPORT",    "#INCLUDE" },
        { STATEMENT, "PRINTF",    "PRINT" },
        { STATEMENT, "PRINTLN",   "PRINT" },
        { STATEMENT, "STRUCT",    "TYPE" },
        { STATEMENT, "SWITCH",    "SELECT CASE" },
        { STATEMENT, "VOID",      "SUB" },
        { VALUE,     "NIL",       "0 or \"\"" },
        { VALUE,     "NONE",      "0 or \"\"" },
        { VALUE,     "NULL",      "0 or \"\"" },
        { FUNCTION,  "ATOI",      "VALINT" },
        { FUNCTION,  "CEIL",      "-int(-x)" },
        { FUNCTION,  "FLOOR",     "INT" },
        { FUNCTION,  "FORMAT",    "PRINT USING \"##.##\"; x" },
        { FUNCTION,  "GETENV",    "ENVIRON" },
        { FUNCTION,  "MALLOC",    "ALLOCATE" },
        { FUNCTION,  "MAX",       "iif(a > b, a, b)" },
        { FUNCTION,  "MIN",       "iif(a < b, a, b)" },
        { FUNCTION,  "PARSEINT",  "VALINT" },
        { FUNCTION,  "RANDOM",    "int(rnd * n), 0 to n - 1," },
        { FUNCTION,  "ROUND",     "cint(x) for whole results" },
        { FUNCTION,  "SQRT",      "SQR" },
        { FUNCTION,  "SUBSTR",    "MID, which counts from 1," },
        { FUNCTION,  "SUBSTRING", "MID, which counts from 1," },
        { FUNCTION,  "TOSTRING",  "STR" },
        { FUNCTION,  "TRUNC",     "FIX" },
        { TYPENAME,  "BOOL",      "boolean" },
        { TYPENAME,  "CHAR",      "ubyte" },
        { TYPENAME,  "DECIMAL",   "double" },
        { TYPENAME,  "FLOAT",     "single" },
        { TYPENAME,  "INT",       "integer" },
        { TYPENAME,  "REAL",      "double" },
        { TYPENAME,  "STR",       "string" },
        { TYPENAME,  "UINT",      "uinteger" },
    };
    // Rows are compared with the upper-case form, so a new row must be spelled in capitals or it
    // will not be found.
    const std::string name = TXTUPPERCOPY(word);
    for( const auto &row : words )
        if( row.place == place && row.elsewhere == name ) return row.here;
    return {};
}

// "x = 1", "for x = 1 to 3", "x += 1"
static bool isassigned() {
    // In "x += 1" the next token is "+", a binary operator, and the second one is "=", so it
    // counts. Within an expression "=" compares, which is why the expression flags rule it out.
    const int  next = LEXAHEADID();
    const bool isvalue = parser.exprflags & (EXPR_INSIDE | EXPR_OPERAND);
    return !isvalue && (next == TK_EQ || (HBINARYOPERATOR(next) != OP_NONE && LEXAHEADID(2) == TK_EQ));
}

// The place follows from the context: outside an expression it is a statement, inside one a
// function if "(" comes next, else a value. So "min" in "x = min(a, b)" yields "min is iif(a < b,
// a, b) here", with the word spelled as in the source.
std::string HWORDNOTE(std::string_view word) {
    const bool isinside = parser.exprflags & EXPR_INSIDE;
    const int  next = LEXAHEADID();
    // A name that is assigned to, or followed by "." or "[" at the start, is meant as a variable,
    // even if it happens to be in the table, as in "class = 1".
    const bool isvariable = isassigned() || (!isinside && (next == '.' || next == '['));
    if( isolddialect() || isvariable ) return {};
    const std::string_view meant = meantby(!isinside ? STATEMENT : next == '(' ? FUNCTION : VALUE, word);
    return meant.empty() ? std::string() : std::string(word).append(" is ").append(meant) + " here";
}

// The current token begins a statement if nothing, a line end or a separator precedes it.
static bool beginsstmt() { return lex->previd == TK_NONE || lex->previd == TK_EOL || lex->previd == TK_STMTSEP; }

std::string HLEFTWORDNOTE() { return beginsstmt() ? HWORDNOTE(LEXTOKENTEXT()) : std::string(); }

// VAR takes neither lists nor what has the new name itself: "x = {1, 2}", "x = x + 1".
static bool takesvar(std::string_view name) {
    const std::string line = LEXRESTOFLINE();
    // The rest of the line may still begin with the "=", so that and blanks are passed over to
    // reach the first character of the value. A line without any value takes no VAR.
    const size_t value = line.find_first_not_of("= \t");
    if( value == line.npos || line[value] == '{' || line[value] == '[' ) return false;
    const auto names = TXTSPLITNAMES(line);
    // With "x = x + 1" the names include X, so VAR is not advised: the new variable would be
    // needed for its own value.
    return std::find(names.begin(), names.end(), TXTUPPERCOPY(name)) == names.end();
}

// "for x = 0 to 1 step 0.1": no INTEGER counts like this.
static std::string_view countertype() {
    const std::string line = LEXRESTOFLINE();
    // Without a point find() gives npos, and adding 1 wraps it to 0, which the next line takes as
    // "none". In "0 to 1 step 0.1" a digit follows the point, hence double; in "a.b" a letter
    // does, hence integer.
    const size_t behind = line.find('.') + 1;
    return behind > 0 && behind < line.size() && TXTDIGITVALUE(line[behind]) < 10 ? "double" : "integer";
}

// The order of the tests matters. A procedure further down explains the error in any dialect, so
// it comes before the dialect test; the FOR advice comes before the test for a declaration
// elsewhere in the file, which silences all later notes.
std::string HUNKNOWNNAMENOTE(const std::string &name) {
    if( HISPROCBELOW(name) ) return isassigned() ? "" : "it stands below: move it up, or DECLARE it above";
    if( isolddialect() ) return {};
    // Only a plain "=" can introduce a variable: "x += 1" needs one that has a value already.
    const bool isplain = LEXAHEADID() == TK_EQ;
    if( isplain && lex->previd == KW_FOR )
        return ("for " + name + " as ").append(countertype()) + " = ... declares a new one";
    if( HISDECLAREDINFILE(name) ) return {};
    if( !isplain || !beginsstmt() ) return HWORDNOTE(name);
    if( !takesvar(name) ) return {};
    const COMPSTMTREC *block = LISTSTACKTOP(parser.blocks);
    // A variable declared within a loop or a condition ends with that block, so the note warns of
    // it. Directly in a procedure, whose block has KW_FUNCTION, or outside all blocks, there is
    // nothing to add.
    const bool isinblock = block && block->keyword != KW_FUNCTION;
    return "var " + name + " = ... declares a new one" + (isinblock ? " for this block" : "");
}

// ---- types

static std::string_view typemeantby(std::string_view word) {
    const std::string_view type = meantby(TYPENAME, word);
    if( type.empty() ) return {};
    TOKENID    id;
    TOKENCLASS cls;
    // The table's answer is looked up as a keyword of the current dialect, so that no type is
    // recommended which the compiler would then refuse.
    SYMBLOOKUP(type, id, cls);
    return HISTYPEWORD(id) ? type : std::string_view();  // not every dialect has all types
}

// Three outcomes: "int" is answered with integer, an unknown "foo" is just no type, and a word
// such as "print" is reported as a keyword. Literals and punctuation get no note, since there is
// no word to talk about.
std::string HNOTYPENOTE() {
    const std::string word(LEXTOKENTEXT());
    if( LEXTOKENCLASS() == TKCLASS_STRING || !TXTISIDENTIFIER(word) ) return {};
    const std::string_view meant = typemeantby(word);
    if( !meant.empty() ) return (word + " is no type here, ").append(meant) + " is one";
    return word + (LEXTOKENCLASS() == TKCLASS_IDENTIFIER ? " is no type here" : " is a keyword");
}

// "int n", "dim string s"
std::string HTYPEINFRONT() {
    // An identifier with symbols behind it is something the program has declared, so it is not
    // taken for a misplaced type.
    const bool isknown = LEXTOKENCLASS() == TKCLASS_IDENTIFIER && LEXTOKENCHAIN();
    if( isknown || !LEXATWORD() || isolddialect() || lex->previd == KW_VAR ) return {};
    const std::string_view word = LEXTOKENTEXT();
    // A real type word is kept as written, a foreign one is translated: "string s" gives "s as
    // string", "int n" gives "n as integer".
    const std::string      type(HISTYPEWORD(LEXTOKENID()) ? word : typemeantby(word));
    if( type.empty() || LEXAHEADCLASS() != TKCLASS_IDENTIFIER ) return {};
    const int behind = LEXAHEADID(2);
    // With "(" or "[" behind the name this may be an array or a function, and "n as integer" would
    // lose its bounds or parameters.
    return behind == '(' || behind == '[' ? std::string() : LEXAHEADTOKEN(1).text + " as " + type;
}

static constexpr char ARRAYNOTE[] = "an array takes a(10), not a[10]";

void HPOSTMISSINGTYPE(bool isvariable) {
    const ERRNOTE note([isvariable] {
        // The bracket is tested first: in "a[10]" the type is missing only because the parser
        // stopped at the bracket.
        if( LEXTOKENID() == '[' ) return std::string(ARRAYNOTE);
        const bool hasvalue = isvariable && LEXTOKENID() == TK_EQ && takesvar({});
        return std::string(hasvalue ? "VAR x = ... takes the value's type" : "its type is missing: AS ...");
    });
    ERRPOSTLANGONLY(LANG_DEFAULT_TYPES, ERR_DEFAULT_TYPES_ONLY_VALID_IN_LANG);
}

void HREFUSEBRACKET() {
    // Only a bracket that directly follows a name is refused here. In any other case nothing is
    // posted and the token stays for the caller.
    if( LEXTOKENID() != '[' || lex->previd != TK_ID || LEXTOKEN().afterblank ) return;
    const ERRNOTE note([] { return std::string(ARRAYNOTE); });
    ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
}

static bool islogical(OPCODE op) {
    switch( op ) {
    case OP_AND: case OP_OR: case OP_ANDALSO: case OP_ORELSE: case OP_XOR: case OP_EQV: case OP_IMP: case OP_NOT:
        return true;
    default:
        return false;
    }
}

// "n = n + text"
static bool isnumberwanted() {
    // When the result must be a number, as in "n = n + text", advising "&" would only yield
    // another text that doesn't fit.
    return (parser.exprflags & EXPR_ISWANTED) && !DTYPEISNONE(parser.wanttype) && SYMBISNUMBER(parser.wanttype);
}

// Two numbers can only be explained by a BOOLEAN among them. Otherwise the text operand is told
// from the other one, and the note says why that text can't serve as a value of the other's type.
std::string HOPERANDNOTE(OPCODE op, DTYPE left, DTYPE right) {
    if( SYMBISNUMBER(left) && SYMBISNUMBER(right) ) {
        const bool hasboolean = DTYPEPLAIN(left) == DT_BOOLEAN || DTYPEPLAIN(right) == DT_BOOLEAN;
        return hasboolean ? "iif(..., 1, 0) makes a number of a BOOLEAN" : "";
    }
    // If neither operand is a text, this variable simply holds the right one, which is why later
    // lines test it again with SYMBISSTRING.
    const DTYPE text = SYMBISSTRING(left) ? left : right, other = SYMBISSTRING(left) ? right : left;
    const bool isjoin = op == OP_ADD && SYMBISSTRING(text) && SYMBISNUMBER(other);  // "n = " + 5
    if( isjoin && !isnumberwanted() ) return "& joins texts and numbers";
    if( islogical(op) ) return SYMBISSTRING(text) ? "a text is neither a condition nor a number" : "";
    if( op == OP_MUL && DTYPEPLAIN(left) == DT_ZSTRING ) return {};  // "-" * 20 should repeat it
    // With two texts, as in a "-" between strings, there is no number to take the wanted type
    // from, so DOUBLE stands for one.
    return ERRVALUENOTE(SYMBISSTRING(other) ? DTYPE(DT_DOUBLE) : other, text);
}

std::string HASSIGNNOTE(OPCODE selfop, DTYPE target, DTYPE source) {
    const bool istext = SYMBISSTRING(target);
    // A plain "=" and adding to a text both just store the source in the target, so the conversion
    // of the value is all there is to explain.
    if( selfop == OP_NONE || (selfop == OP_ADDSELF && istext) ) return ERRVALUENOTE(target, source);
    if( selfop == OP_CONCATSELF || istext ) return {};  // n &= s and s -= 5 are wrong with any value
    // The operator passed on is the self-assigning one, not OP_ADD, so "n += text" gets the note
    // about the value and not the advice to join with "&".
    return HOPERANDNOTE(selfop, target, source);
}

void HPOSTMISFIT(ERRMSGNUM error, DTYPE wanted, DTYPE present, bool before) {
    const ERRNOTE note([=] { return ERRVALUENOTE(wanted, present); });
    ERRPOSTTOKEN(error, before);
}

std::string HPOINTERSIZENOTE(DTYPE type, DTYPE from) {
    const bool isinteger = SYMBISNUMBER(from) && DTYPEROWOF(from).cls == DTCLASS_INTEGER;
    const bool helps = DTYPEISPTR(type) && isinteger && !COREISQB();  // there CINT gives 16 bits
    return helps ? "cint(...) has a pointer's size" : "";
}

// ".length", which is a function here
static bool isatlength() {
    const std::string member = TXTUPPERCOPY(LEXAHEADTOKEN(1).text);
    return LEXTOKENID() == '.' && (member == "LENGTH" || member == "LEN");
}

void HPOSTNOMEMBERS(DTYPE type) {
    const ERRNOTE note([type] {
        // Only one pointer level is dropped: a pointer to a pointer to an object gets no note, as
        // a single "->" would not reach the object either.
        const bool isobjects = DTYPEISPTR(type) && DTYPEISUDT(DTYPEDROPPTR(type));
        if( isobjects ) return "it is a pointer, which takes ->";
        return SYMBISSTRING(type) && isatlength() ? "len(...) is a text's length" : "";
    });
    ERRPOSTTOKEN(ERR_SYMBOL_NOT_A_UDT_OR_ENUM, true);
}

void HPOSTNOINDEX() {
    const ERRNOTE note([] {
        if( LEXTOKENID() == '[' ) return "an array takes a(i), not a[i]";
        // Both bounds are needed because an array need not start at 0: from 3 to 7 it has 7 - 3 +
        // 1 = 5 elements.
        return isatlength() ? "ubound(...) - lbound(...) + 1 is an array's length" : "";
    });
    ERRPOSTTOKEN(ERR_ARRAY_ACCESS_INDEX_EXPECTED, true);
}

// ---- procedures

// "parameter 9 as long"
static std::string firstdifference(const SYMBOLREC *declaration, const SYMBOLREC *proc) {
    const int count = SYMBPARAMCOUNT(declaration);
    // A different count is reported before any types, since one extra parameter in front would
    // make all that follow differ. The number given is the declaration's own.
    if( count != SYMBPARAMCOUNT(proc) ) return std::to_string(count) + " parameters";
    const SYMBOLREC *declared = SYMBFIRSTPARAM(declaration), *param = SYMBFIRSTPARAM(proc);
    for( int number = 1; declared && param; number++, declared = declared->next, param = param->next ) {
        const std::string text = SYMBPARAMTOTEXT(declared);
        if( text != SYMBPARAMTOTEXT(param) ) return "parameter " + std::to_string(number) + " " + text;
    }
    // Empty means that the parameters agree and the difference lies elsewhere, such as in the
    // result; the caller then shows the whole header.
    return {};
}

// Of a long header only what differs can be read.
std::string HDECLAREDNOTE(const SYMBOLREC *declaration, const SYMBOLREC *proc) {
    constexpr size_t READABLE = 80;
    const std::string text = SYMBPROCHEADERTOTEXT(declaration);
    // Up to 80 characters the header is quoted in full; from 81 on only the first difference is
    // named, if one is found.
    const std::string difference = text.size() > READABLE ? firstdifference(declaration, proc) : std::string();
    return difference.empty() ? "declared: " + text : "declared with " + difference;
}

// It has no body yet, or as many parameters.
std::string HOVERLOADNOTE(SYMBOLREC *head, const SYMBOLREC *proc) {
    constexpr int ENOUGH = 32;  // to look at: operators can have thousands
    const SYMBOLREC *closest = nullptr;
    int found = 0, bestscore = -1;
    for( const SYMBOLREC *declared = head; declared && found < ENOUGH; declared = declared->proc.nextoverload ) {
        // Overloads that the compiler generated are neither shown nor counted, since the source
        // has no such declaration to compare with.
        if( declared->attrib & ATTR_GENERATED ) continue;
        found++;
        // A missing body weighs 2 and an equal parameter count 1. So an overload still without a
        // body scores at least 2 and beats one with a body and the same count, which scores 1.
        const int score = 2 * !(declared->stats & STAT_DECLARED) + (SYMBPARAMCOUNT(declared) == SYMBPARAMCOUNT(proc));
        // Among equals the first one stays. As the best score starts at -1, even a score of 0 is
        // taken, so something is shown whenever an overload was found.
        if( score <= bestscore ) continue;
        bestscore = score;
        closest = declared;
    }
    if( !closest ) return {};
    return HDECLAREDNOTE(closest, proc) + (found > 1 ? ", and others" : "");
}

// "each(list(), show)"
std::string HPOINTERNOTE(const SYMBOLREC *proc) {
    const bool iswanted = (parser.exprflags & EXPR_ISWANTED) && DTYPEPLAIN(parser.wanttype) == DT_PROCPTR;
    const SYMBOLREC *wanted = iswanted ? parser.wantsubtype : nullptr;
    // Apart from a wanted procedure pointer, the result types must agree, or "@" would produce a
    // pointer that doesn't fit either.
    if( !wanted || wanted->type != proc->type || proc->stats & STAT_RTL ) return {};
    if( proc->pattrib & (PATTR_METHOD | PATTR_PROPERTY) ) return {};
    const std::string name = SYMBPROCDISPLAYNAME(proc);
    return name + " is called here, @" + name + " points to it";
}

std::string HNOTVIRTUALNOTE(SYMBOLREC *method) {
    // The search starts from the method's own type. A generated base method is left out below, for
    // no header in the source could be made VIRTUAL.
    const SYMBOLREC *present = SYMBFINDBASEMETHOD(method, SYMBNAMESPACEOF(method));
    return present && !(present->attrib & ATTR_GENERATED) ? SYMBPROCHEADERTOTEXT(present) + " is not VIRTUAL"
                                                          : std::string();
}

// ---- constructors

// Why the compiler has written a constructor for the type.
static const SYMBOLREC *constructedfield(const SYMBOLREC *udt) {
    // Fields are tried in order, and the first with an initializer, a dynamic array, a
    // variable-length string or a type with a constructor is named as the reason.
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) )
        if( field->var.initree || field->attrib & ATTR_DYNAMIC || DTYPEPLAIN(field->type) == DT_STRING
            || SYMBHASCTOR(field) )
            return field;
    return nullptr;
}

std::string HCONSTRUCTORNOTE(SYMBOLREC *udt) {
    SYMBOLREC *ctors = SYMBSTRUCTCTORS(udt);
    if( !ctors ) return {};
    // No procedure exists for the failed call, so the first constructor stands in for it in the
    // comparison.
    if( !(ctors->attrib & ATTR_GENERATED) ) return HOVERLOADNOTE(ctors, ctors);
    const SYMBOLREC *field = constructedfield(udt);
    std::string text = SYMBTYPETOSTR(DT_STRUCT, udt) + " has a constructor";
    // The base is itself a field of the type, so it is recognised by identity before a field name
    // is used. Names that are no identifiers are not shown.
    if( field && field == udt->udt.base ) text += " for its base";
    else if( field && TXTISIDENTIFIER(field->name) ) text.append(" for its field ").append(field->name);
    return text + ", and none that takes this";
}

void HPOSTNODEFAULTCTOR(SYMBOLREC *udt) {
    const ERRNOTE note([udt] {
        if( LEXTOKENID() != '(' ) return HCONSTRUCTORNOTE(udt);
        return "= " + SYMBTYPETOSTR(DT_STRUCT, udt) + "(...) calls its constructor";  // "dim t as T(5)"
    });
    ERRPOSTTOKEN(ERR_TYPE_HAS_NO_DEFAULT_CONSTRUCTOR);
}

// Without constructors the value can be built with type(...). With one from the source that has to
// be called; with a generated one, the note explains where it comes from.
std::string HVALUELISTNOTE(SYMBOLREC *udt) {
    const SYMBOLREC  *ctors = SYMBSTRUCTCTORS(udt);
    const std::string name = SYMBTYPETOSTR(DT_STRUCT, udt);
    if( !ctors ) return "type(...) makes a value of " + name;
    return ctors->attrib & ATTR_GENERATED ? HCONSTRUCTORNOTE(udt) : name + "(...) calls its constructor";
}
