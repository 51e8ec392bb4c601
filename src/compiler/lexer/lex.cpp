// The lexer's contexts and its ring of tokens.
//
// A file is read and widened at once when its first character is asked for. Macro texts lie in front
// of it, the newest on top; the text that is read last pops itself with its last character.

#include "lexer/lex.h"

#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "core/text.h"
#include "host/host.h"
#include "lexer/scan.h"
#include "preprocessor/pp.h"
#include "symbols/lookup.h"

#include <algorithm>
#include <cstring>

// Supplies the parser with tokens and the scanner with characters. Each context in `contexts` has
// a source text, a stack of pending macro texts in front of it and a ring of tokens; `lex` points
// to the current one, and lex[-1] is the one that it was entered from. Characters come from
// `lex->pos`, which jumps back to the saved place when a pending text ends. LEXADVANCE leaves one
// token for the next, counts lines, writes the preprocessed output and hands "#" to the
// preprocessor. The functions on lines serve raw reading and reports. A context must be pushed
// before it is started as a text, since it then copies from the one below.
static constexpr int MAX_EXPANSION_LEVEL = 1000;
static constexpr size_t CARET_REACH = 512;        // of the line on either side of the token in a report

static constexpr char16_t DOS_END_OF_TEXT = 26;   // Ctrl-Z, with which old editors close a file

// `pos` points here until there is a source, so that reading a character is valid and gives the
// end.
static const char16_t emptytext = 0;

static LEXERSTATE  contexts[LEX_MAXCONTEXTS];
static std::string ppline;  // the line of preprocessed output that is being built

LEXERSTATE *lex = contexts;
bool        lexgreaterends;

// ---- characters

// A zero ends a text: nothing behind it is read, and a device that never ends does no harm.
static void readsource() {
    const bool isplain = env.file.encoding == ENCODING_NONE;
    std::string bytes;  // in other encodings a block may end inside a character
    if( isplain ) lex->source.reserve(HOSTFILESIZE(env.file.stream));  // growing would touch twice the memory
    char block[65536];
    while( size_t count = fread(block, 1, sizeof block, env.file.stream) ) {
        // Plain bytes are decoded block by block, so that the file is never held twice; other
        // encodings are collected first.
        if( isplain ) LEXDECODE({ block, count }, ENCODING_NONE, lex->source);
        else bytes.append(block, count);
        // In UTF-16 and UTF-32 zero bytes are part of ordinary characters, so only these two
        // encodings may stop at one.
        if( (isplain || env.file.encoding == ENCODING_UTF8) && memchr(block, 0, count) ) break;
    }
    if( !isplain ) LEXDECODE(bytes, env.file.encoding, lex->source);
    while( !lex->source.empty() && lex->source.back() == DOS_END_OF_TEXT ) lex->source.pop_back();
}

char16_t LEXLOADSOURCE() {
    lex->loaded = true;
    if( !env.file.stream ) return 0;

    lex->wide = env.file.encoding != ENCODING_NONE;
    readsource();
    if( ferror(env.file.stream) ) ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, env.file.path, ERRLINE_NONE);
    const char16_t *start = lex->source.c_str();
    // A text put in front before the file was read has saved the place of the empty text. The
    // oldest entry is the one that leads back to the file, so its place is set to the real start.
    // From here on `source` must not change, because these pointers lead into it.
    if( lex->pendings ) lex->pending[0].resume = start;
    else lex->pos = start;
    return *lex->pos;
}

// Follows the pending texts as reading would, but moves a copy of the position. With "ab" in front
// of a file that begins with "cd", k = 0 gives "a" and k = 2 gives "c". Past the end of everything
// the result is 0.
char16_t LEXPEEKCHAR(int k) {
    const char16_t *pos = lex->pos;
    for( int level = lex->pendings; k > 0; k-- ) {
        if( !*pos ) return 0;
        pos++;
        while( !*pos && level > 0 ) pos = lex->pending[--level].resume;
    }
    return *pos;
}

void LEXENDPENDING() {
    while( lex->pendings && !*lex->pos ) lex->pos = lex->pending[--lex->pendings].resume;
    lex->activedefine = lex->pendings ? lex->pending[lex->pendings - 1].define : nullptr;
}

bool LEXPASSBLANKS() {
    bool passed = false;
    for( char16_t c = LEXTHISCHAR(); c == ' ' || c == '\t'; c = LEXTHISCHAR() ) {
        LEXDROPCHAR();
        passed = lex->afterblank = true;
    }
    return passed;
}

bool LEXPASSLINEEND() {
    const char16_t first = LEXTHISCHAR();
    // Asked before the character is dropped, because a macro's text that ends with it is gone
    // afterwards. The result goes into a token's `endsline`, so that only line ends of the file
    // count as lines.
    const bool     isfiles = lex->pendings == 0;  // a macro's text may end with it
    LEXDROPCHAR();
    // "\r\n" is one line end; a "\r" alone is one too.
    if( first == '\r' && LEXTHISCHAR() == '\n' ) LEXDROPCHAR();
    return isfiles;
}

void LEXPASSRESTOFLINE() {
    // The line end itself stays, to become a token of its own.
    for( char16_t c = LEXTHISCHAR(); c && c != '\n' && c != '\r'; c = LEXTHISCHAR() ) LEXDROPCHAR();
}

bool LEXPUTINFRONT(std::u16string_view text, int level, SYMBOLREC *define) {
    // This stops macros that expand into themselves without end. An empty text needs no entry and
    // counts as done.
    if( level > MAX_EXPANSION_LEVEL ) return false;
    if( text.empty() ) return true;
    if( lex->pendings == int(lex->pending.size()) ) lex->pending.emplace_back();

    LEXPENDING &entry = lex->pending[lex->pendings++];
    entry.text   = text;
    // The place to return to has to be saved before `pos` moves into the new text.
    entry.resume = lex->pos;
    entry.level  = level;
    // A text without a macro of its own belongs to the one that is being expanded.
    entry.define = define ? define : lex->activedefine;
    lex->pos     = entry.text.c_str();
    lex->activedefine = entry.define;
    return true;
}

// " [Macro Expansion: " and " ] " enclose what a macro wrote.
void LEXLINETEXTADDCHAR(char16_t c) {
    // This comes before the test for line ends, so that even a character that is not shown closes
    // an open expansion.
    if( bool expands = lex->pendings > 0; expands != lex->inexpansion ) {
        lex->linetext += expands ? " [Macro Expansion: " : " ] ";
        lex->inexpansion = expands;
    }
    if( c == 0 || c == '\n' || c == '\r' ) return;
    bool shows = c == '\t' || c == '\v' || c == '\f' || (c >= ' ' && c < 256);
    lex->linetext += shows ? char(c) : '?';
}

// ---- contexts

bool LEXSTACKPUSH() {
    // With 17 contexts the last index is 16; a push from there is reported and leaves `lex` where
    // it was.
    if( lex == contexts + LEX_MAXCONTEXTS - 1 ) {
        ERRPOSTLINE(ERR_RECURSION_LEVEL_TOO_DEEP, {});
        return false;
    }
    lex++;
    return true;
}

void LEXSTACKPOP() {
    lex->source.clear();  // the next file takes its room
    lex->pendings = 0;
    if( lex > contexts ) lex--;
}

void LEXSTARTCONTEXT(bool nopreprocessor, LEXCONTEXTKIND kind) {
    bool istext = kind == LEXCONTEXT_TEXT;
    bool ismodule = !istext && env.includedepth == 0;
    // The module starts at the bottom, whatever an earlier compilation left behind.
    if( ismodule ) lex = contexts;

    for( TOKENREC &token : lex->tokens ) token.id = TK_NONE;
    lex->token = lex->tokens;
    lex->ahead = 0;
    lex->previd = TK_NONE;
    lex->pendings = 0;
    lex->source.clear();
    lex->pos = &emptytext;
    // A text counts as loaded, so that no file is read for it; its characters come through
    // LEXPUTINFRONT.
    lex->loaded = istext;
    lex->afterblank = false;
    lex->linetext.clear();
    lex->inexpansion = false;
    lex->listsource = ismodule && COREOPTIONGET(OPT_DEBUG_INFO);

    if( istext ) {
        // The enclosing context gives line and position, so that reports inside the text point to
        // the place where it is used.
        const LEXERSTATE &outer = lex[-1];
        lex->line         = outer.line;
        lex->directives   = outer.directives;
        lex->activedefine = outer.activedefine;
        lex->tokenpos     = outer.tokenpos;
        lex->wide         = outer.wide;
        lex->directivens  = outer.directivens;
    } else {
        lex->line         = 1;
        lex->directives   = 0;
        lex->activedefine = nullptr;
        lex->tokenpos     = 0;
        lex->wide         = false;
        lex->directivens  = nullptr;
    }
    if( !istext && !nopreprocessor ) PPSETUP();
}

void LEXSHUTDOWN() {
    ppline.clear();
    PPSHUTDOWN();
    lex = contexts;
    lex->source.clear();
    lex->source.shrink_to_fit();
    lex->pos = &emptytext;
    lex->pendings = 0;
}

bool LEXENTERTEXT(std::u16string_view text) {
    if( !LEXSTACKPUSH() ) return false;
    LEXSTARTCONTEXT(false, LEXCONTEXT_TEXT);
    // While this is above zero, LEXADVANCE writes nothing to the preprocessed output.
    lex->directives++;
    // The level goes on from the enclosing context: 5 when its newest text has level 4, and 1 when
    // it has none. A macro that recurses through contexts therefore meets the same limit.
    LEXPUTINFRONT(text, lex[-1].pendings ? lex[-1].pending[lex[-1].pendings - 1].level + 1 : 1);
    return true;
}

void LEXLEAVETEXT() {
    lex->directives--;
    LEXSTACKPOP();
}

// ---- tokens

void LEXFILLTOKEN(unsigned options) {
    LEXSCANTOKEN(LEXTOKEN(), options);
    if( LEXTOKEN().id == '#' ) PPDIRECTIVEHOOK();
}

// The k-th token behind the current one, up to LEX_MAXAHEAD
static TOKENREC &behind(int k) { return lex->tokens[(lex->token - lex->tokens + k) % (LEX_MAXAHEAD + 1)]; }

static TOKENREC &aheadtoken(int k, unsigned options) {
    // Tokens that were already read ahead are returned as they were scanned, whatever the options
    // say now. A k above LEX_MAXAHEAD would run round the ring into the current token.
    while( lex->ahead < k ) {
        TOKENREC &last = behind(lex->ahead);
        if( last.id == TK_EOL ) return last;  // the next line's macros and reports belong to that one
        LEXSCANTOKEN(behind(++lex->ahead), options);
    }
    return behind(k);
}

TOKENREC  &LEXAHEADTOKEN(int k) { return aheadtoken(k, LEXOPT_NONE); }
TOKENID    LEXAHEADID(int k, unsigned options) { return aheadtoken(k, options).id; }
TOKENCLASS LEXAHEADCLASS(int k, unsigned options) { return aheadtoken(k, options).cls; }
SYMBCHAIN *LEXAHEADCHAIN(int k, unsigned options) { return aheadtoken(k, options).chain; }

// Makes the next token the current one without any of the checks or output of LEXADVANCE. At least
// one token must have been read ahead.
static void LEXDROPTOKEN() {
    LEXTOKEN().id = TK_NONE;
    lex->token = &behind(1);
    lex->ahead--;
}

void LEXADVANCE(unsigned options) {
    constexpr unsigned suffixchecks = LEXOPT_NOSUFFIX | LEXOPT_DIALECTSUFFIX | LEXOPT_STRINGSUFFIX;
    TOKENREC &token = LEXTOKEN();
    // Suffix check, output and line count concern the token that is being left, so they come
    // before its place is filled again. The suffix goes first, because the output would still show
    // it.
    if( token.suffix ) LEXSTRIPSUFFIX(options);
    if( env.preprocessed && lex->directives == 0 ) LEXPPOUTTOKEN();
    // Counted on leaving the line end, so that a report at the line end itself still names its own
    // line.
    if( token.id == TK_EOL && token.endsline ) lex->line++;
    lex->previd = token.id;
    lex->advances++;

    // A token from the ring may be a different place than `token`, which is why LEXTOKEN() is
    // asked again below. A "#" that was read ahead reaches the preprocessor only now, when it
    // becomes current.
    if( lex->ahead ) LEXDROPTOKEN();
    else LEXSCANTOKEN(token, options & ~suffixchecks);
    if( LEXTOKEN().id == '#' ) PPDIRECTIVEHOOK();
}

// Tokens ahead carry the meaning that their names had when they were scanned. After symbols have
// changed, this looks the names up again without scanning anew; the current token is left alone.
void LEXRENEWNAMES() {
    for( int k = 1; k <= lex->ahead; k++ ) {
        TOKENREC &token = behind(k);
        if( token.cls == TKCLASS_IDENTIFIER ) token.chain = SYMBLOOKUP(token.text, token.id, token.cls);
    }
}

static bool iswideliteral(const TOKENREC &token) { return token.type == DT_WSTRING && token.cls == TKCLASS_STRING; }

std::string_view LEXTOKENTEXT() {
    TOKENREC &token = LEXTOKEN();
    // The narrow form is made on request and kept in the token, since the returned view needs
    // something that lives on.
    if( iswideliteral(token) ) token.text = TXTNARROW(token.wtext);
    return token.text;
}

void LEXAPPENDTEXT(std::u16string &text, const TOKENREC &token) {
    // Through unsigned char, the byte 0xE9 becomes U+00E9; a signed char would give 0xFFE9.
    if( !token.wtext.empty() ) text += token.wtext;
    else for( unsigned char c : token.text ) text += char16_t(c);
}

std::string LEXSHOWNTEXT(size_t limit) {
    if( !lex->wide ) return std::string(LEXTOKENTEXT().substr(0, limit));
    std::u16string text;
    LEXAPPENDTEXT(text, LEXTOKEN());
    std::string bytes = TXTTOUTF8(text);
    if( bytes.size() <= limit ) return bytes;
    const auto isinside = [](char byte) { return (byte & 0xc0) == 0x80; };
    while( limit > 0 && isinside(bytes[limit]) ) limit--;  // no character is cut in two
    bytes.resize(limit);
    return bytes;
}

std::string LEXTAKETEXT(unsigned options) {
    // A copy, because advancing may overwrite the token.
    std::string text(LEXTOKENTEXT());
    LEXADVANCE(options);
    return text;
}

// Only `text` is folded to capitals, so `upper` has to be given in them, or it matches nothing.
static bool spells(std::string_view text, std::string_view upper) {
    if( text.size() != upper.size() ) return false;
    for( size_t i = 0; i < text.size(); i++ ) {
        char c = text[i] >= 'a' && text[i] <= 'z' ? char(text[i] - 'a' + 'A') : text[i];
        if( c != upper[i] ) return false;
    }
    return true;
}

bool LEXACCEPTWORD(std::string_view word, unsigned options) {
    if( !LEXATWORD() || !spells(LEXTOKEN().text, word) ) return false;
    LEXADVANCE(options);
    return true;
}

static void dropsuffix(TOKENREC &token) {
    token.type = DT_NONE;
    token.suffix = 0;
}

static void ignoresuffix(TOKENREC &token) {
    ERRWARNHERE(WARN_SUFFIX_IGNORED, "in '" + token.text + token.suffix + "'");
    dropsuffix(token);
}

void LEXSTRIPSUFFIX(unsigned options) {
    TOKENREC &token = LEXTOKEN();
    if( !token.suffix ) return;
    bool hassuffixes = CORELANGHAS(LANG_SUFFIXES);

    // The first option that is set decides; with none of the three the suffix stays without a
    // warning.
    if( options & LEXOPT_NOSUFFIX ) {
        ignoresuffix(token);
    } else if( options & LEXOPT_DIALECTSUFFIX ) {
        if( !hassuffixes ) ignoresuffix(token);
    } else if( options & LEXOPT_STRINGSUFFIX ) {
        // Only "$" is acceptable here. It stays in dialects with suffixes; in others it is dropped
        // silently, or with a warning when pedantic ones are on.
        if( token.suffix != '$' ) ignoresuffix(token);
        else if( hassuffixes ) return;
        else if( COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_SUFFIX ) ignoresuffix(token);
        else dropsuffix(token);
    }
}

// ---- lines

static bool endsrawtext(const TOKENREC &token, int endchar) {
    return token.id == TK_EOF || token.id == TK_EOL || token.id == endchar;
}

static void settoken(int id, bool endsline = false) {
    TOKENREC &token = LEXTOKEN();
    token.id = TOKENID(id);
    token.cls = TKCLASS_DELIMITER;
    token.endsline = endsline;
}

static void readraw(int endchar, std::string *text) {
    // The characters of tokens read ahead have already left the source, so their texts are taken
    // first, and the source is read on from there. Afterwards the current token is the one that
    // ended the text.
    for( ; lex->ahead; LEXDROPTOKEN() ) {
        if( endsrawtext(LEXTOKEN(), endchar) ) return;
        if( text ) *text += LEXTOKENTEXT();
    }
    if( endsrawtext(LEXTOKEN(), endchar) ) return;
    if( text ) *text += LEXTOKENTEXT();

    for( ;; ) {
        char16_t c = LEXTHISCHAR();
        if( c == 0 ) return settoken(TK_EOF);
        if( c == '\n' || c == '\r' ) {
            const bool endsline = LEXPASSLINEEND();
            return settoken(TK_EOL, endsline);
        }
        // The character widens to an int from 0 to 65535, so an `endchar` of -1 never matches and
        // the whole line is read.
        if( c == endchar ) return settoken(endchar);
        LEXDROPCHAR();
        if( text ) *text += c < 256 ? char(c) : '?';
    }
}

std::string LEXRAWTEXTUNTIL(int endchar) {
    std::string text;
    readraw(endchar, &text);
    return text;
}

void LEXDISCARDLINE() { readraw(-1, nullptr); }

// No further back from the token than a report shows.
static size_t linebegin(const std::u16string &source, size_t token) {
    const size_t reach = token > CARET_REACH ? token - CARET_REACH : 0;
    while( token > reach && source[token - 1] != '\n' && source[token - 1] != '\r' ) token--;
    return token;
}

int LEXINDENT() {
    const std::u16string &source = lex->source;
    // `tokenpos` can lie beyond a source that is empty, as that of a text context is.
    const size_t begin = linebegin(source, std::min(lex->tokenpos, source.size()));
    size_t text = begin;
    while( text < source.size() && (source[text] == ' ' || source[text] == '\t') ) text++;
    return int(text - begin);
}

static size_t codelength(std::string_view line) {
    bool inquotes = false;
    const auto endscode = [&](char c) {
        // A doubled quote inside a string switches twice and changes nothing. In PRINT "it's" '
        // note the first apostrophe is inside quotes, and the second ends the code. `inquotes` is
        // held by reference, so it survives copies of the function that find_if may make.
        if( c == '"' ) inquotes = !inquotes;
        return c == '\r' || c == '\n' || (c == '\'' && !inquotes);
    };
    return size_t(std::find_if(line.begin(), line.end(), endscode) - line.begin());
}

std::string LEXRESTOFLINE() {
    const size_t      from = std::min(lex->tokenpos, lex->source.size());
    const std::string line = TXTUPPERCOPY(TXTNARROW(std::u16string_view(lex->source).substr(from, CARET_REACH)));
    return std::string(TXTTRIM(std::string_view(line).substr(0, codelength(line))));
}

// Gives the lines from the current token on, one for each call, without moving the scanner. The
// caller keeps `ahead`: for "AB\nC" at position 0 it goes from 0 to 3 and then to 5, where the
// next call finds nothing and returns false.
bool LEXREADAHEAD(size_t &ahead, std::string &line) {
    const auto rest = std::u16string_view(lex->source).substr(std::min(lex->tokenpos + ahead, lex->source.size()));
    if( rest.empty() ) return false;
    line = TXTUPPERCOPY(TXTNARROW(rest.substr(0, rest.find(u'\n'))));
    ahead += line.size() + 1;
    return true;
}

std::string LEXLINEWITHCARET(std::string &marker, bool trim) {
    marker.clear();
    const LEXERSTATE *context = lex;
    while( context > contexts && context->source.empty() ) context--;
    if( context->wide || context->source.empty() ) return {};

    const std::u16string &source = context->source;
    size_t token = std::min(context->tokenpos, source.size());
    size_t begin = linebegin(source, token);

    std::string line;
    for( size_t i = begin; i < source.size() && i < token + CARET_REACH; i++ ) {
        char16_t c = source[i];
        if( c == 0 || c == '\n' || c == '\r' ) break;
        line += char(c);
        // Tabs are copied, so that the caret lines up at any tab width: for a tab and "x = y" with
        // the token "y" the marker is a tab, four blanks and "^". It is built for the untrimmed
        // line.
        if( i < token ) marker += c == '\t' ? '\t' : ' ';
    }
    marker += '^';
    return trim ? std::string(TXTTRIM(line)) : line;
}

// ---- the preprocessed output

static void writeppline() {
    ppline += '\n';
    fwrite(ppline.data(), 1, ppline.size(), env.preprocessed);
    ppline.clear();
}

static bool isplain(char32_t c) { return c >= ' ' && c < 127; }

static std::string bytesliteral(std::string_view bytes) {
    std::string source = "!\"";
    for( const char c : bytes ) {
        char escape[8];
        snprintf(escape, sizeof escape, "\\x%02X", unsigned(static_cast<unsigned char>(c)));
        source += escape;
    }
    return source + '"';
}

// The output has 8-bit characters, where only a literal with an escape like \u00e9 is a wide one.
static std::string wideliteral(const TOKENREC &token) {
    size_t characters;
    const std::u16string marked = token.id == TK_STRLIT_ESC ? TXTMARKESCAPESW(token.wtext, characters)
                                                            : TXTMARKCHARACTERSW(token.wtext);
    if( const std::string bytes = TXTENCODEBYTES(marked); !bytes.empty() ) return bytesliteral(bytes);
    const std::u32string text = TXTDECODEESCAPESW(marked);
    bool needsescape = std::all_of(text.begin(), text.end(), isplain);

    std::string source = text.empty() ? "\"" : "!\"";
    for( const char32_t c : text ) {
        if( needsescape || !isplain(c) ) {
            char escape[12];
            snprintf(escape, sizeof escape, c > UINT16_MAX ? "\\U%08X" : "\\u%04X", unsigned(c));
            source += escape;
            needsescape = false;
            continue;
        }
        if( c == '"' || c == '\\' ) source += char(c);
        source += char(c);
    }
    return source + '"';
}

static std::string LEXLITERALSOURCETEXT(TOKENID id) {
    std::string_view text = LEXTOKENTEXT();
    if( LEXTOKEN().isquoted ) return std::string(text);
    if( LEXTOKEN().type == DT_WSTRING ) return wideliteral(LEXTOKEN());

    std::string source = id == TK_STRLIT_ESC ? "!\"" : id == TK_STRLIT_RAW ? "$\"" : "\"";
    bool escaped = false;
    for( const char c : text ) {
        // Inside a literal a double quote is written twice: say "hi" becomes "say ""hi""". After
        // an escaping backslash it stays single. `escaped` falls back after "\\", so a quote
        // behind that pair is doubled again.
        if( c == '"' && !escaped ) source += '"';
        source += c;
        escaped = id == TK_STRLIT_ESC && c == '\\' && !escaped;
    }
    source += '"';
    return source;
}

void LEXPPOUTTOKEN() {
    const TOKENREC &token = LEXTOKEN();
    switch( token.id ) {
    case TK_COMMENT:
    case KW_REM:
        return;
    case TK_EOL:
    case TK_EOF:
        // `previd` is still the token before this one. Two line ends in a row keep an empty line,
        // while a line that held only a comment leaves nothing. At the end of the file only an
        // unfinished line is written.
        if( !ppline.empty() || (token.id == TK_EOL && lex->previd == TK_EOL) ) writeppline();
        return;
    default:
        break;
    }

    if( token.id == ' ' ) {
        ppline += token.text;
        return;
    }
    // A run of blanks between tokens becomes a single one, unless blanks are tokens themselves and
    // were handled above.
    if( token.afterblank ) ppline += ' ';
    if( token.cls == TKCLASS_STRING ) {
        ppline += LEXLITERALSOURCETEXT(token.id);
    } else {
        ppline += token.text;
        if( token.cls == TKCLASS_NUMBER ) ppline += token.numsuffix;
        else if( token.suffix && CORELANGHAS(LANG_SUFFIXES) ) ppline += token.suffix;
    }
}

void LEXPPOUTTEXT(std::string_view text) { ppline += text; }

// Ends a line that LEXPPOUTTEXT or tokens have begun; with nothing pending, no empty line appears.
void LEXPPOUTENDLINE() {
    if( !ppline.empty() ) writeppline();
}
