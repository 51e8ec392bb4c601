// What follows from a first mistake: whoever writes a program wants one report for each.
//
// Three questions decide it. Parsers ask them in many places; what answers them stands here, and the clock
// behind the first one in core/error.cpp.
//
// 1. Has this statement had its report? A statement has one, its first (ERRISFOLLOWUP). What is left of it is
//    skipped, but for what opens and closes blocks.
// 2. May a name be unknown, or of the wrong type, only because its declaration has an error? Symbols remember the
//    statement that declared them, and what their uses upset is no news when that one had an error, and never
//    otherwise (HPASSOVERMISUSE). Few have STAT_MISDECLARED: their error stands elsewhere, as that of the older one
//    of two duplicates does, or they stand in for what was refused. An unknown name is reported once
//    (ERRPOSTUNDEFONCE), and never when it stood in a rest that was skipped (ERRPASSOVERNAME).
//    A misspelt keyword is reported like an unknown name, and read as the one that was meant.
// 3. Which ends may still come for blocks that are closed, or were never opened? The end of a block closes those
//    inside it whose own is missing. That may have been a guess, and a header may have been misspelt: when an
//    end comes for one of these, it is passed over. Whether a procedure's end is missing altogether, the text ahead
//    tells (HISENDED).

#include "parser/recovery.h"

#include "core/env.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/declarations/proc.h"
#include "parser/notes.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "parser/statements/if.h"
#include "parser/statements/scope.h"
#include "symbols/lookup.h"
#include "symbols/proc.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace {
// Procedures of a file that stand below an unknown name. Its text is read once for all such names.
struct HEADERSAHEAD {
    std::unordered_map<std::string, size_t> places;
    size_t end = 0;  // of what was read
};

// Whether the end of such a block stands behind these lines, which have neither one nor begin another block
struct ENDAHEAD {
    const char *file = nullptr;
    size_t      from = 0, to = 0;
    bool        isended = false;
};
}

static struct {
    bool                 stmtleft;     // a body without an end has left the statement behind it to the line loop
    std::vector<TOKENID> closedearly;  // blocks that the end of another one has closed
    std::vector<int>     lostheaders;  // how far the headers that were not understood are indented
    SYMBOLREC           *opentype;     // the last type without an end
    const SYMBOLREC     *deepproc;     // the last one whose blocks were found to nest too deep
    std::unordered_map<int, ENDAHEAD> ends;  // by the block's keyword
    std::unordered_map<const char *, HEADERSAHEAD> headers;  // by file
    std::unordered_map<const char *, std::unordered_set<std::string>> declared;  // the same
} recovery;

void HRECOVERYRESET() { recovery = {}; }

bool HISUNKNOWNNAME() { return LEXTOKENCLASS() == TKCLASS_IDENTIFIER && !LEXTOKENCHAIN(); }

void HMISDECLAREDWORD() {
    if( SYMBCHAIN *chain = LEXTOKENCHAIN() ) chain->sym->stats |= STAT_MISDECLARED;
}

// ---- misspelt keywords

// Words whose loss would leave blocks, types or names unknown
static constexpr std::string_view statementwords[] = {
    "SUB", "FUNCTION", "CONSTRUCTOR", "DESTRUCTOR", "OPERATOR", "PROPERTY", "TYPE", "UNION", "ENUM", "NAMESPACE",
    "EXTERN", "DECLARE", "DIM", "REDIM", "CONST", "STATIC", "COMMON", "PUBLIC", "PRIVATE", "USING", "IF", "ELSE",
    "ELSEIF", "SELECT", "CASE", "FOR", "NEXT", "WHILE", "WEND", "DO", "LOOP", "SCOPE", "WITH", "END",
};
static constexpr std::string_view memberwords[] = {
    "DECLARE", "PUBLIC", "PRIVATE", "PROTECTED", "STATIC", "CONST", "ENUM", "UNION", "TYPE", "END",
};
static constexpr std::string_view endwords[] = {
    "IF", "SELECT", "SCOPE", "WITH", "NAMESPACE", "EXTERN", "SUB", "FUNCTION", "CONSTRUCTOR", "DESTRUCTOR", "OPERATOR",
    "PROPERTY",
};
static constexpr std::string_view typewords[] = {
    "INTEGER", "UINTEGER", "LONG", "ULONG", "SHORT", "USHORT", "BYTE", "UBYTE", "LONGINT", "ULONGINT", "SINGLE",
    "DOUBLE", "BOOLEAN", "STRING", "ZSTRING", "WSTRING", "ANY", "CONST", "UNSIGNED", "FUNCTION",
};
static constexpr std::string_view passingwords[] = { "BYREF", "BYVAL" };

// The unknown name becomes the keyword that was meant.
template<size_t COUNT>
static bool correct(TOKENREC &token, const std::string_view (&words)[COUNT]) {
    if( token.cls != TKCLASS_IDENTIFIER || token.chain ) return false;
    const std::string written = TXTUPPERCOPY(token.text);
    const auto meant = std::find_if(std::begin(words), std::end(words),
                                    [&](std::string_view word) { return TXTISMISSPELT(written, word); });
    if( meant == std::end(words) ) return false;
    token.text = *meant;
    token.chain = SYMBLOOKUP(*meant, token.id, token.cls);
    return true;
}

template<size_t COUNT>
static bool correct(const std::string_view (&words)[COUNT]) { return correct(LEXFILLEDTOKEN(LEXOPT_NONE), words); }

template<size_t COUNT>
static bool correctandreport(TOKENREC &token, const std::string_view (&words)[COUNT]) {
    const std::string written = token.text;
    const bool isfollowup = ERRISFOLLOWUP();
    if( !correct(token, words) ) return false;
    const ERRNOTE note([&] { return HWORDNOTE(written); });  // "elsif"
    if( !isfollowup ) ERRPOSTUNDEFONCE(ERR_VARIABLE_NOT_DECLARED, written);
    return true;
}

template<size_t COUNT>
static bool correctandreport(const std::string_view (&words)[COUNT]) {
    return correctandreport(LEXFILLEDTOKEN(LEXOPT_NONE), words);
}

// Without declarations any name may begin an assignment or be a label, but none stands alone or before another word.
static bool beginsassignment() {
    const int next = LEXAHEADID();
    if( env.explicitvars ) return HISASSIGNMARK(next);
    return LEXAHEADCLASS() > TKCLASS_STRING && next != TK_EOL && next != TK_COMMENT;
}

bool HREADMISSPELTWORD() {
    if( beginsassignment() || !correctandreport(statementwords) ) return false;
    parser.isguess = true;
    return true;
}

void HREADMISSPELTENDWORD() {
    if( env.explicitvars && LEXAHEADCLASS() == TKCLASS_IDENTIFIER ) correctandreport(LEXAHEADTOKEN(1), endwords);
}

void HREADMISSPELTMEMBER() {
    const int next = LEXAHEADID(), behind = next == TK_STMTSEP ? LEXAHEADID(2) : TK_EOL;
    const bool isfield = next == KW_AS || next == '(' || next == ',' || !HENDSLINE(behind);  // "typ : WIDTH as ulong" is one
    if( !isfield ) correctandreport(memberwords);
}

void HREADMISSPELTPASSING(bool isresult) {
    if( !HISUNKNOWNNAME() ) return;
    const bool isinplace = isresult ? LEXAHEADID() == KW_AS : LEXAHEADCLASS() == TKCLASS_IDENTIFIER;
    if( isinplace ) correctandreport(passingwords);
}

bool HREADMISSPELTTYPE() {
    if( correct(typewords) ) return true;
    if( HISUNKNOWNNAME() ) ERRLOSTTYPE(LEXTOKENTEXT());
    return false;
}

bool HREADMISSPELTEND(TOKENID keyword) { return correct(memberwords) && LEXACCEPTTOKEN(keyword); }

// ---- the statement's rest

static bool endsskip(int token, int target) {
    switch( token ) {
    case TK_EOF: case TK_EOL:
        return true;
    case TK_STMTSEP: case TK_COMMENT: case KW_REM:
        return target != TK_EOL;
    case KW_THEN:
        return token == target || parser.incondition;
    default:
        return token == target;
    }
}

void HSKIPTOTOKEN(int target, bool consume, unsigned lexopts, bool stopatcomma) {
    const bool isreported = ERRISFOLLOWUP();
    for( int depth = 0;; LEXADVANCE(lexopts) ) {
        int token = LEXTOKENID(lexopts);
        if( isreported && HISUNKNOWNNAME() ) ERRPASSOVERNAME(LEXTOKENTEXT());
        if( token == ')' || token == '}' ) {
            if( depth > 0 ) depth--;
            else if( token == target ) break;
            continue;
        }
        if( token == ',' ) {
            if( depth == 0 && (stopatcomma || target == ',') ) break;
            continue;
        }
        if( endsskip(token, target) ) break;
        if( token == '(' || token == '{' ) depth++;
    }
    if( consume && LEXTOKENID(lexopts) == target ) LEXADVANCE(lexopts);
}

namespace {
// Blocks that a skip must count: the header's word against what closes it.
class BLOCKSKIPPER {
    TOKENID block;
    int     depth;
    int     previous = TK_NONE;
    bool    inelseif = false;

    // A one-line IF has no end of its own, and ELSEIF ... THEN opens nothing.
    bool opensif(int token) {
        if( token == KW_ELSEIF ) inelseif = true;
        return token == KW_THEN && !std::exchange(inelseif, false) && HBEGINSIFBLOCK(LEXAHEADID());
    }

    bool opensblock(int token) {
        if( block == KW_IF ) return opensif(token);
        if( token != block ) return false;
        switch( previous ) {
        case KW_EXIT: case KW_CONTINUE: case KW_DECLARE: case KW_END: case KW_AS: return false;
        default: return LEXAHEADID() != TK_EQ;
        }
    }

    // NEXT i, j closes two loops.
    int closednexts() {
        int count = 1;
        for( LEXADVANCE(); LEXTOKENCLASS() == TKCLASS_IDENTIFIER || LEXTOKENID() == ','; LEXADVANCE() )
            count += LEXTOKENID() == ',';
        return count;
    }

    // How many blocks the current token closes; it is passed then.
    int closedblocks(int token) {
        if( token == KW_NEXT && block == KW_FOR ) return closednexts();
        bool closes = (token == KW_WEND && block == KW_WHILE) || (token == KW_LOOP && block == KW_DO)
                      || (token == KW_ENDIF && block == KW_IF);
        if( token == KW_END && LEXAHEADID() == block ) {
            LEXADVANCE();
            closes = true;
        }
        if( closes ) LEXADVANCE();
        return closes;
    }

public:
    BLOCKSKIPPER(TOKENID block, bool isinside) : block(block), depth(isinside) {}

    void skip() {
        for( ;; ) {
            int token = LEXTOKENID();
            if( token == TK_EOF || (token == TK_EOL && depth == 0) ) return;
            if( token == TK_COMMENT || token == KW_REM ) {
                LEXDISCARDLINE();
                continue;
            }
            if( int closed = closedblocks(token) ) {
                depth -= closed;
                if( depth <= 0 ) return;
                previous = TK_NONE;
                continue;
            }
            depth += opensblock(token);
            previous = token;
            LEXADVANCE();
        }
    }
};
}

void HSKIPTOMATCHINGEND(TOKENID block, bool isinside) { BLOCKSKIPPER(block, isinside).skip(); }

void HPOSTTOODEEP() {
    if( std::exchange(recovery.deepproc, env.place.proc) != env.place.proc )
        ERRPOSTTOKEN(ERR_RECURSION_LEVEL_TOO_DEEP);
}

void HREFUSESTMT(ERRMSGNUM error) {
    ERRPOSTTOKEN(error);
    HSKIPSTMT();
}

void HREFUSESTMTLANG(unsigned langbits) {
    ERRPOSTLANGONLY(langbits);
    HSKIPSTMT();
}

// What may follow a statement of a one-line IF.
static bool closesif(int token) { return token == KW_ELSE || token == KW_END || token == KW_ENDIF; }

void HSKIPFAULTYREST() {
    if( !closesif(LEXTOKENID()) && ERRISFOLLOWUP() ) HSKIPSTMT();
}

static bool isblockword(int token) {
    return (token >= KW_IF && token <= KW_SCOPE) || token == KW_END || token == KW_ENDIF;
}

// "a ? b : c", "print i n: next": of the line's rest only what opens and closes blocks still counts.
static void expectstmtend() {
    if( closesif(LEXTOKENID()) || HATSTMTEND() ) return;
    const ERRNOTE note(HLEFTWORDNOTE);
    HREFUSESTMT(ERR_EXPECTED_END_OF_LINE);
    while( LEXTOKENID() == TK_STMTSEP && !isblockword(LEXAHEADID()) ) {
        LEXADVANCE();
        HSKIPSTMT();
    }
}

// ---- around each statement

// "struct Point": the name, where a statement is nothing but two words
static std::string nameofheader() {
    const TOKENCLASS cls = LEXAHEADCLASS();
    if( cls != TKCLASS_IDENTIFIER && cls != TKCLASS_BUILTIN ) return {};
    return HENDSLINE(LEXAHEADID(2)) ? LEXAHEADTOKEN(1).text : std::string();
}

FIRSTWORD HCHECKFIRSTWORD() {
    const bool isunknown = (HISUNKNOWNNAME() && !HREADMISSPELTWORD()) || LEXTOKENID() == KW_CLASS;
    const bool isfield = LEXTOKENID() == KW_AS && !recovery.lostheaders.empty();  // of a lost type
    if( isfield ) ERRPASSOVERSTMT();
    return { isunknown, isunknown ? nameofheader() : std::string() };
}

void HENDSTMT(const FIRSTWORD &first) {
    HSKIPFAULTYREST();
    expectstmtend();
    if( !ERRISFOLLOWUP() ) return;
    if( first.isunknown ) recovery.lostheaders.push_back(LEXINDENT());
    if( !first.losttype.empty() ) ERRLOSTTYPE(first.losttype);
    if( parser.procblock ) HCLOSEBEFOREMODULECODE();
}

void HLEAVESTMT() {
    LEXRENEWNAMES();
    recovery.stmtleft = LEXTOKENID() != TK_EOF && !HISINNERMOST(KW_TYPE);
}

bool HTAKELEFTSTMT() { return std::exchange(recovery.stmtleft, false); }

// ---- ends that may still come

bool HISLATEEND(TOKENID keyword) {
    auto found = std::find(recovery.closedearly.begin(), recovery.closedearly.end(), keyword);
    if( found == recovery.closedearly.end() ) return false;
    recovery.closedearly.erase(found);
    return true;
}

bool HISENDOFLOSTHEADER() {
    auto found = std::find(recovery.lostheaders.begin(), recovery.lostheaders.end(), LEXINDENT());
    if( found == recovery.lostheaders.end() ) return false;
    recovery.lostheaders.erase(found);
    return true;
}

void   HCLOSEDTOOEARLY(TOKENID keyword) { recovery.closedearly.push_back(keyword); }

void HTYPELEFTOPEN(SYMBOLREC *udt) {
    HCLOSEDTOOEARLY(KW_TYPE);
    udt->stats |= STAT_MISDECLARED;
    recovery.opentype = udt;
}

bool HISINOPENTYPE(std::string_view name) {
    const auto &ends = recovery.closedearly;
    if( !recovery.opentype || std::find(ends.begin(), ends.end(), KW_TYPE) == ends.end() ) return false;
    return TXTUPPERCOPY(name) == "THIS" || SYMBLOOKUPAT(recovery.opentype, name);
}

void HPASSLOSTBRANCH(TOKENID keyword) {
    HCLOSEDTOOEARLY(keyword);
    HSKIPTOTOKEN(TK_EOL);
}

size_t HCLOSEDEARLY() { return recovery.closedearly.size(); }

void HFORGETCLOSED(size_t count) {
    if( recovery.closedearly.size() > count ) recovery.closedearly.resize(count);
}

// ---- blocks whose end is missing

// It ends with its line, whatever stands there.
static bool isonelineif(const COMPSTMTREC &block) { return block.keyword == KW_IF && block.ifblock.issingleline; }

static bool iscodeblock(const COMPSTMTREC &block) {
    return block.keyword != KW_FUNCTION && (block.allowed & STMT_CODE || block.keyword == KW_SELECT);
}

// False: not all blocks of code inside it can be closed, or there is none of that kind.
static bool findaround(TOKENID keyword, COMPSTMTREC *&block) {
    block = LISTSTACKTOP(parser.blocks);
    for( ; block && block->keyword != keyword && iscodeblock(*block); block = LISTSTACKBELOW(block) )
        if( isonelineif(*block) ) return false;
    return keyword == TK_NONE || (block && block->keyword == keyword && !isonelineif(*block));
}

bool HISAROUND(TOKENID keyword) {
    COMPSTMTREC *block;
    return findaround(keyword, block);
}

bool HISOPEN(TOKENID keyword) {
    COMPSTMTREC *block = LISTSTACKTOP(parser.blocks);
    while( block && block->keyword != keyword ) block = LISTSTACKBELOW(block);
    return block;
}

bool HBLOCKRECOVER(TOKENID keyword) {
    const bool anykind = keyword == TK_NONE;
    COMPSTMTREC *top = LISTSTACKTOP(parser.blocks), *block;
    if( !findaround(keyword, block) ) return false;

    for( ; top != block; top = LISTSTACKBELOW(top) ) recovery.closedearly.push_back(top->keyword);
    if( !anykind ) recovery.closedearly.push_back(keyword);
    HBLOCKCLOSEINNER(block);
    return true;
}

static bool isloop(TOKENID keyword) { return keyword == KW_FOR || keyword == KW_DO || keyword == KW_WHILE; }

// END WHILE, or WEND behind DO: what was meant is the end of the innermost loop.
void HCLOSELOOP(TOKENID keyword) {
    COMPSTMTREC *top = LISTSTACKTOP(parser.blocks);
    if( isloop(keyword) && top && isloop(top->keyword) ) HBLOCKCLOSEINNER(LISTSTACKBELOW(top));
}

// "until n = 0" behind DO
bool HREFUSELONEUNTIL() {
    if( !HISINNERMOST(KW_DO) ) return false;
    HREFUSESTMT(ERR_EXPECTED_LOOP);
    HCLOSELOOP(KW_DO);
    return true;
}

// "else" for CASE ELSE: an IF around the SELECT has its own ELSE no deeper than its header.
bool HREFUSELONEELSE() {
    if( LEXTOKENID() != KW_ELSE || !HISINNERMOST(KW_SELECT) ) return false;
    SELECTBLOCK &select = LISTSTACKTOP(parser.blocks)->select;
    COMPSTMTREC *outer;
    if( !select.cases || (findaround(KW_IF, outer) && HSTANDSOUTSIDE(*outer)) ) return false;
    {
        const ERRNOTE note([] { return std::string("a SELECT takes CASE ELSE"); });
        ERRPOSTTOKEN(ERR_ELSE_WITHOUT_IF);
    }
    HSKIPSTMT();
    HCLOSESCOPE(select.scope);
    select.scope = HOPENSCOPE();
    return true;
}

bool HSTANDSOUTSIDE(const COMPSTMTREC &block) { return LEXLINE() > block.line && LEXINDENT() <= block.indent; }

// Code behind a namespace's or EXTERN block's last declaration: it is the end that is missing.
bool HCLOSEDECLBLOCK() {
    COMPSTMTREC *top = LISTSTACKTOP(parser.blocks);
    const bool isnamespace = top->keyword == KW_NAMESPACE;
    if( (!isnamespace && top->keyword != KW_EXTERN) || !HSTANDSOUTSIDE(*top) ) return false;
    recovery.closedearly.push_back(top->keyword);
    if( isnamespace ) HCLOSENAMESPACE(top, true);
    else HCLOSEEXTERN(top);
    LEXRENEWNAMES();
    return true;
}

// Is it an end that is missing in front of this header? A procedure inside another one stands deeper.
bool HCLOSEBEFOREPROC(bool isend) {
    if( !isend && parser.procblock && LEXINDENT() > parser.procblock->indent ) return false;
    if( !HBLOCKRECOVER(parser.procblock ? KW_FUNCTION : TK_NONE) ) return false;
    if( parser.procblock ) HCLOSEPROC(parser.procblock);
    LEXRENEWNAMES();
    return true;
}

static std::string_view takeword(std::string_view &line) {
    const size_t from = std::min(line.find_first_not_of(" \t"), line.size());
    const size_t to = std::min(line.find_first_of(" \t\r(=.:'", from), line.size());
    const std::string_view word = line.substr(from, to - from);
    line.remove_prefix(to);
    return word;
}

static bool isprocword(std::string_view word) {
    static constexpr std::string_view words[] = {
        "SUB", "FUNCTION", "CONSTRUCTOR", "DESTRUCTOR", "OPERATOR", "PROPERTY",
    };
    return std::find(std::begin(words), std::end(words), word) != std::end(words);
}

static bool istypeword(std::string_view word) { return word == "TYPE" || word == "UNION"; }

namespace {
// "END SELECT", "NEXT i": the beginning of a line
struct LINEBEGIN {
    std::string_view first, second, third, rest;

    explicit LINEBEGIN(std::string_view line)
        : first(takeword(line)), second(takeword(line)), third(takeword(line)), rest(line) {}

    bool ends(TOKENID block) const {
        const bool isend = first == "END";
        switch( block ) {
        case KW_FOR:      return first == "NEXT";
        case KW_DO:       return first == "LOOP";
        case KW_WHILE:    return first == "WEND";
        case KW_IF:       return first == "ENDIF" || (isend && second == "IF");
        case KW_SELECT:   return isend && second == "SELECT";
        case KW_SCOPE:    return isend && second == "SCOPE";
        case KW_WITH:     return isend && second == "WITH";
        case KW_FUNCTION: return isend && isprocword(second);
        case KW_TYPE:     return isend && istypeword(second);
        default:          return true;
        }
    }
    // An end further down is that of another block.
    bool beginsother(TOKENID block) const {
        return block == KW_TYPE ? istypeword(first) && !second.empty() : beginsproc();
    }
    bool beginsproc() const {
        return isprefixed() ? isprocword(second) && !third.empty() : isprocword(first) && !second.empty();
    }
    // What a SUB or FUNCTION is called by, or empty: of methods, "SUB Account.pay", a period follows.
    std::string_view procname() const {
        const std::string_view word = isprefixed() ? second : first;
        const bool isnamed = (word == "SUB" || word == "FUNCTION") && !rest.starts_with('.');
        return !isnamed ? std::string_view() : isprefixed() ? third : second;
    }
    // The same, also of a macro or behind DECLARE
    std::string_view declaredname() const {
        if( first == "#DEFINE" || first == "#MACRO" ) return second;
        return first == "DECLARE" ? third : procname();
    }

private:
    bool isprefixed() const {
        return first == "PRIVATE" || first == "PUBLIC" || first == "STATIC" || first == "CONST";
    }
};
}

static ENDAHEAD readtoend(TOKENID block) {
    ENDAHEAD    end{ env.file.key.data(), lex->tokenpos, lex->tokenpos };
    std::string text;
    for( size_t ahead = 0; LEXREADAHEAD(ahead, text); end.to = lex->tokenpos + ahead ) {
        const LINEBEGIN line(text);
        end.isended = line.ends(block);
        if( end.isended || line.beginsother(block) ) break;
    }
    return end;
}

// Only text tells: it may be no code. Thousands of faults may ask, and the same lines are read once.
bool HISENDED(TOKENID block) {
    ENDAHEAD  &end = recovery.ends[block];
    const bool isread = end.file == env.file.key.data() && end.from <= lex->tokenpos && lex->tokenpos <= end.to;
    if( !isread ) end = readtoend(block);
    return end.isended;
}

// Up to the next directive, namespace or comment of several lines: there it may be no code, or have another name.
static void readheaders(HEADERSAHEAD &headers) {
    std::string text;
    for( size_t ahead = 0; LEXREADAHEAD(ahead, text); ) {
        const LINEBEGIN line(text);
        headers.end = lex->tokenpos + ahead;
        if( line.first.starts_with('#') || line.first == "NAMESPACE" || text.find("/'") != text.npos ) return;
        if( !line.procname().empty() ) headers.places[std::string(line.procname())] = headers.end;
    }
}

bool HISPROCBELOW(std::string_view name) {
    if( lex->source.empty() ) return false;  // a text that is read in the file's place
    HEADERSAHEAD &headers = recovery.headers[env.file.key.data()];
    if( lex->tokenpos >= headers.end ) readheaders(headers);
    const auto found = headers.places.find(TXTUPPERCOPY(name));
    return found != headers.places.end() && found->second > lex->tokenpos;
}

// "dim shared score as integer" without indentation
static bool declaresvariables(std::string_view line) {
    return line.starts_with("DIM ") || line.starts_with("VAR ") || line.starts_with("CONST ");
}

static std::unordered_set<std::string> readdeclared() {
    const std::string source = TXTUPPERCOPY(TXTNARROW(lex->source));
    std::unordered_set<std::string> names;
    for( size_t from = 0, end; from < source.size(); from = end + 1 ) {
        end = std::min(source.find('\n', from), source.size());
        const auto line = std::string_view(source).substr(from, end - from);
        names.emplace(LINEBEGIN(line).declaredname());
        if( !declaresvariables(line) ) continue;
        for( std::string_view word : TXTSPLITNAMES(line.substr(0, line.find_first_of("='"))) ) names.emplace(word);
    }
    return names;
}

bool HISDECLAREDINFILE(std::string_view name) {
    if( lex->source.empty() ) return true;  // maybe: a text is read in the file's place
    const auto [names, isnew] = recovery.declared.try_emplace(env.file.key.data());
    if( isnew ) names->second = readdeclared();
    return names->second.contains(TXTUPPERCOPY(name));
}

// The module's variables behind a procedure without an end have become the procedure's.
static void passovervars(SYMBOLREC *proc) {
    for( const SYMBOLREC *sym = SYMBPROCEXTRA(proc)->symtb.head; sym; sym = sym->next )
        if( sym->kind == SYMB_VAR && !(sym->attrib & ATTR_PARAMVAR) ) ERRPASSOVERNAME(sym->name);
}

// Code as far left as the header of the procedure, or else of the innermost block, which has no end.
static bool isbehindblock() {
    const COMPSTMTREC *block = parser.procblock ? parser.procblock : LISTSTACKTOP(parser.blocks);
    return block && (parser.procblock || iscodeblock(*block)) && HSTANDSOUTSIDE(*block) && !HISENDED(block->keyword);
}

bool HCLOSEBEFOREMODULECODE() {
    const COMPSTMTREC *top = LISTSTACKTOP(parser.blocks);
    const bool isheader = top && top->line == LEXLINE();  // its own block is to stay open
    if( isheader || !isbehindblock() ) return false;
    if( parser.procblock ) passovervars(env.place.proc);
    return HCLOSEBEFOREPROC();
}

// Only types of the module have methods, and this one has: the fault is that an end is missing in front of it.
bool HCLOSEBEFORETYPE(bool isunion, int line) {
    if( !isbehindblock() ) return false;
    const ERRNOTE note(HOPENBLOCKNOTE);
    ERRPOSTLINE(HMISSINGEND(), isunion ? "found 'union'" : "found 'type'", line);
    return HCLOSEBEFOREPROC();
}
