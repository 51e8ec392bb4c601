// What stands behind a directive.

#include "preprocessor/body.h"

#include "core/text.h"
#include "parser/declarations/type.h"
#include "parser/recovery.h"
#include "preprocessor/pp.h"
#include "symbols/text.h"

// Reads what follows a directive, either as one wide text or as the list of pieces a macro is
// expanded from. BODYREADER walks the raw tokens to the end of the line, or with `multiline` to
// the matching #ENDMACRO, and leaves to its BODY what becomes of words, "#" and "##". TEXTBODY
// collects text; PIECESBODY inherits that and cuts the text wherever a parameter stands. Its
// methods hide the inherited ones without being virtual, so the reader must be instantiated with
// the exact type.
bool PPISCOMMENT(const TOKENREC &token) {
    return token.id == TK_COMMENT || token.id == KW_REM
           || (token.cls == TKCLASS_IDENTIFIER && TXTUPPERCOPY(token.text) == "REM");
}

// ---- what a body becomes

namespace {
struct TEXTBODY {
    std::u16string text;

    bool empty() const { return text.empty(); }
    void add(std::u16string_view more) { text += more; }
    void addtoken() { LEXAPPENDTEXT(text, LEXTOKEN()); }

    // "##" stays, but before "_", where it only tells a name from a continuation.
    void join() {
        if( LEXTOKEN().text != "_" ) text += u"##";
    }
    // False leaves the "#" to the reader, which adds it as text.
    bool stringize() { return false; }

    void trimend() {
        // A body of blanks alone becomes empty. In PIECESBODY this reaches only the text behind
        // the last parameter.
        const size_t last = text.find_last_not_of(u" \t\n");
        text.resize(last == text.npos ? 0 : last + 1);
    }
};

struct PIECESBODY : TEXTBODY {  // `text`: what stands behind the last parameter
    const PPMACROPARAMS &params;
    PPMACROBODY          body;

    explicit PIECESBODY(const PPMACROPARAMS &params) : params(params) {}

    bool empty() const { return !body.head && text.empty(); }

    void endtext() {
        if( !text.empty() ) PPNEWMACROTOKEN(body, PPMACRO_TEXT)->text = TXTKEEPW(text);
        text.clear();
    }
    bool addparam(PPMACROTOKENKIND kind) {
        // Parameters are looked up in upper case, so their names must be stored that way.
        const PPMACROPARAM *param = LEXATWORD() ? PPFINDMACROPARAM(params, TXTUPPERCOPY(LEXTOKEN().text)) : nullptr;
        if( !param ) return false;
        // The text gathered so far must become a piece before the parameter does, or the two would
        // change places.
        endtext();
        PPNEWMACROTOKEN(body, kind)->param = param->index;
        return true;
    }
    void addtoken() {
        if( !addparam(PPMACRO_PARAM) ) TEXTBODY::addtoken();
    }

    // Neighbours are joined anyway.
    void join() {}

    // "#" and a word
    bool stringize() {
        LEXADVANCE(LEXOPTS_RAW);
        // With a parameter x, #x becomes a stringized piece, while #foo stays as the text "#foo".
        if( !addparam(PPMACRO_STRINGIZED) ) {
            add(u"#");
            TEXTBODY::addtoken();
        }
        LEXADVANCE(LEXOPTS_RAW);
        return true;
    }
};

// ---- reading it

template<typename BODY>
class BODYREADER {
    BODY &body;
    bool  multiline;
    int   nesting = 0;  // of #MACROs inside it

    bool endsbody(int word) {
        if( !multiline ) return false;
        if( word == PPKW_MACRO ) nesting++;
        // An #ENDMACRO met at nesting 1 closes an inner #MACRO and brings the count back to 0;
        // only one met at 0 ends the body.
        return word == PPKW_ENDMACRO && nesting-- == 0;
    }

    // False at #ENDMACRO, which is passed.
    bool readhash() {
        // Looks past blanks and with directive words switched on, so "# endmacro" is recognized
        // and such a word does not arrive as TK_ID.
        const int next = LEXAHEADID(1, (LEXOPTS_RAW & ~unsigned(LEXOPT_BLANKS)) | LEXOPT_DIRECTIVE);
        if( next == '#' ) {
            LEXADVANCE(LEXOPTS_RAW);
            // The token behind "##" is now current: join() looks at it, and the reader then
            // handles it as usual.
            LEXADVANCE(LEXOPTS_RAW | LEXOPT_QUIET);
            body.join();
            return true;
        }
        if( next == TK_ID && body.stringize() ) return true;
        const bool isend = endsbody(next);
        // Only the "#" of an inner directive is added here; its word comes round as the next
        // token.
        if( !isend ) body.add(u"#");
        LEXADVANCE(LEXOPTS_RAW);
        // Read without the raw options, since ordinary source follows the body.
        if( isend ) LEXADVANCE();
        return !isend;
    }

public:
    BODYREADER(BODY &body, bool multiline) : body(body), multiline(multiline) {}

    void read() {
        for( ;; ) {
            const TOKENREC &token = LEXTOKEN();
            if( LEXTOKENID(LEXOPTS_RAW) == TK_EOF ) {
                if( multiline ) ERRPOSTTOKEN(ERR_EXPECTED_ENDMACRO);
                return;
            }
            if( token.id == TK_EOL ) {
                // The end of the line stays current for the caller.
                if( !multiline ) return;
                // Line breaks and blanks in front of the first content are dropped.
                if( !body.empty() ) body.add(u"\n");
            } else if( PPISCOMMENT(token) ) {
                LEXDISCARDLINE();
                if( !multiline ) return;
                continue;
            } else if( token.id == '#' ) {
                if( !readhash() ) return body.trimend();
                continue;
            } else if( token.id == ' ' ) {
                if( !body.empty() ) body.add(u" ");
            } else {
                body.addtoken();
            }
            LEXADVANCE(LEXOPTS_RAW);
        }
    }
};
}

std::u16string PPBODYTEXT(bool multiline) {
    if( LEXTOKENID() == KW_TYPEOF ) return TXTWIDEN(PPTYPENAMEOF());
    TEXTBODY body;
    BODYREADER(body, multiline).read();
    return body.text;
}

PPMACROBODY PPBODYPIECES(bool multiline, const PPMACROPARAMS &params) {
    PIECESBODY body(params);
    BODYREADER(body, multiline).read();
    // The text behind the last parameter is still pending and would be lost without this.
    body.endtext();
    return body.body;
}

std::string PPTYPENAMEOF() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    TYPESPEC spec;
    CTYPEOFARG(spec);
    std::string text = TXTUPPERCOPY(SYMBTYPETOSTR(spec.type, spec.subtype, spec.length, spec.haslength));
    if( !LEXACCEPTTOKEN(')') ) {
        ERRPOSTTOKEN(ERR_EXPECTED_RPAREN);
        // Without its closing parenthesis the rest of the argument is skipped, but the type's name
        // is returned all the same.
        HSKIPTOTOKEN(')');
    }
    return text;
}
