// #PRAGMA: switches that can be pushed and popped, and RESERVE.

#include "preprocessor/pragma.h"

#include "core/env.h"
#include "core/text.h"
#include "parser/declarations/type.h"
#include "parser/expressions/expr.h"
#include "parser/recovery.h"
#include "parser/statements/asm.h"
#include "preprocessor/include.h"
#include "preprocessor/pp.h"

static constexpr int MAX_PUSHED = 8;
// All bits are set in ON, so setpragma can mask it with a single option bit and get that bit; a
// plain 1 would do so only for the lowest bit.
static constexpr int64_t ON = -1, OFF = 0;  // values of options that are switches

namespace {
enum PRAGMAID : int { PRAGMA_MSBITFIELDS, PRAGMA_ONCE, PRAGMA_CONSTNESS, PRAGMA_RESERVE, PRAGMA_COUNT };
}

static std::vector<int64_t> pushed[PRAGMA_COUNT];

void PPPRAGMASETUP() {
    for( auto &values : pushed ) values.clear();
}

namespace {
enum PRAGMAFLAG : unsigned {
    PRAGMA_ACTION = 0, PRAGMA_STACK = 1, PRAGMA_VALUE = 2, PRAGMA_ECHO = 4, PRAGMA_PEDANTICBIT = 8
};

struct PRAGMA {
    const char *name;
    int64_t     option;  // or a bit of OPT_PEDANTIC
    unsigned    flags;
};
}
static constexpr PRAGMA pragmas[] = {
    { "msbitfields", OPT_MS_BITFIELDS,   PRAGMA_STACK | PRAGMA_VALUE | PRAGMA_ECHO },
    { "once",        0,                  PRAGMA_ACTION },
    { "constness",   PEDANTIC_CONSTNESS, PRAGMA_STACK | PRAGMA_VALUE | PRAGMA_ECHO | PRAGMA_PEDANTICBIT },
    { "reserve",     0,                  PRAGMA_ACTION },
};
static_assert(std::size(pragmas) == PRAGMA_COUNT);

// Saves the value in force before a push. A ninth push is reported and stores nothing, yet
// newpragmavalue still goes on to apply the new value.
static void pushpragma(int id, int64_t value) {
    if( pushed[id].size() == MAX_PUSHED ) return ERRPOSTTOKEN(ERR_RECURSION_LEVEL_TOO_DEEP);
    pushed[id].push_back(value);
}

static int64_t poppragma(int id) {
    if( pushed[id].empty() ) {
        ERRPOSTTOKEN(ERR_CANNOT_POP_STACK);
        // A pop without a push still yields a value after the error, so the option ends up as OFF.
        return OFF;
    }
    int64_t value = pushed[id].back();
    pushed[id].pop_back();
    return value;
}

// Gives a pedantic bit as ON or OFF rather than as the bit itself, the form in which setpragma can
// later restore it from the stack.
static int64_t pragmavalue(const PRAGMA &row) {
    if( !(row.flags & PRAGMA_PEDANTICBIT) ) return COREOPTIONGET(OPTIONID(row.option));
    return COREOPTIONGET(OPT_PEDANTIC) & row.option ? ON : OFF;
}

static void setpragma(const PRAGMA &row, int64_t value) {
    if( row.flags & PRAGMA_PEDANTICBIT ) {
        // Replaces one bit and keeps the others. With option 4 and a mask of 9, ON gives 4 | 9 =
        // 13; from 13, OFF gives 0 | 9 = 9.
        COREOPTIONSET(OPT_PEDANTIC, (row.option & value) | (~row.option & COREOPTIONGET(OPT_PEDANTIC)));
    } else {
        COREOPTIONDIRECTIVE(OPTIONID(row.option), value);
    }
}

static void echopragma(const PRAGMA &row, const std::string &text) {
    if( env.preprocessed && (row.flags & PRAGMA_ECHO) ) LEXPPOUTTEXT("#pragma " + text);
}

// Writes the current token, so it has to run before the LEXADVANCE that drops it.
static void echoreserved() {
    if( env.preprocessed ) LEXPPOUTTOKEN();
}

// (asm, extern): where the name is reserved. False after an error.
static bool readreservelist(bool &forasm, bool &forextern) {
    // The first round steps over "(", each later one over the "," that kept the loop going.
    do {
        echoreserved();
        LEXADVANCE();
        std::string word = TXTUPPERCOPY(LEXTOKENTEXT());
        bool *mark = word == "ASM" ? &forasm : word == "EXTERN" ? &forextern : nullptr;
        // An unknown word is not reported here: the loop ends and HEXPECTRPAREN judges the token.
        // An empty "()" thus passes, with neither mark set.
        if( !mark ) break;
        if( *mark ) {
            ERRPOSTLINE(ERR_SYNTAX_ERROR, word);
            return false;
        }
        // Names reserved for asm or extern hold for the whole module, so they are refused inside a
        // scope; a plain RESERVE is not checked for this.
        if( env.place.scope > 0 ) {
            PPPOSTBLOCKERROR(word);
            return false;
        }
        *mark = true;
        echoreserved();
        LEXADVANCE();
    } while( LEXTOKENID() == ',' );

    echoreserved();
    HEXPECTRPAREN();
    return true;
}

// With neither mark, the name becomes a local reserved symbol instead. Asm is tried first, and its
// reservation stays if the extern one then fails.
static bool reservename(const std::string &name, bool forasm, bool forextern) {
    if( forasm && !HRESERVEASMWORD(name) ) return false;
    if( forextern && !HRESERVEGLOBALNAME(name) ) return false;
    return forasm || forextern
           || SYMBNEWSYMBOL({ .kind = SYMB_RESERVED, .name = name, .attrib = ATTR_LOCAL });
}

static void reserve() {
    if( env.preprocessed ) LEXPPOUTTEXT("#pragma reserve");
    bool forasm = false, forextern = false;
    if( LEXTOKENID() == '(' && !readreservelist(forasm, forextern) ) return HSKIPTOTOKEN(TK_EOL);

    // Copied, because the name is still needed once the lexer has moved on.
    std::string name(LEXTOKENTEXT());
    if( !TXTISIDENTIFIER(name) ) return ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
    LEXTOKEN().afterblank = true;
    echoreserved();
    if( reservename(name, forasm, forextern) ) return LEXADVANCE();
    ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, name);
    HSKIPTOTOKEN(TK_EOL);
}

static int findpragma(std::string_view name) {
    for( int id = 0; id < PRAGMA_COUNT; id++ )
        if( name == pragmas[id].name ) return id;
    return PRAGMA_COUNT;
}

// For a pedantic bit any nonzero value becomes ON: "= 1" taken as it is would be lost when
// setpragma masks it with a higher bit.
static int64_t readpragmavalue(const PRAGMA &row) {
    int64_t value = HCONSTINTOF(CEXPRMAIN(), DT_INTEGER);
    return (row.flags & PRAGMA_PEDANTICBIT) && value ? ON : value;
}

namespace {
enum PRAGMAFORM : unsigned char { FORM_PLAIN, FORM_PUSH, FORM_POP };
}

// PUSH(name[, value]), POP(name), name [= value]. False after an error.
static bool newpragmavalue(PRAGMAFORM form, int id, int64_t &value) {
    const PRAGMA &row = pragmas[id];
    std::string name = row.name;
    // A name alone and a PUSH without a value both switch the option on.
    value = ON;
    if( form == FORM_POP ) {
        value = poppragma(id);
        echopragma(row, "pop(" + name + ")");
        return true;
    }
    if( form == FORM_PUSH ) {
        // The old value is saved before the new one is parsed; setpragma changes the option only
        // after this returns.
        pushpragma(id, pragmavalue(row));
        if( LEXACCEPTTOKEN(',') ) value = readpragmavalue(row);
        echopragma(row, "push(" + name + ", " + std::to_string(value) + ")");
        return true;
    }
    if( LEXTOKENID() == TK_EQ ) {
        if( !(row.flags & PRAGMA_VALUE) ) {
            ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
            HSKIPTOTOKEN(TK_EOL);
            return false;
        }
        LEXADVANCE();
        value = readpragmavalue(row);
    }
    echopragma(row, name + " = " + std::to_string(value));
    return true;
}

void PPPRAGMASTMT() {
    std::string name = TXTLOWERCOPY(LEXTOKENTEXT());
    PRAGMAFORM form = name == "push" ? FORM_PUSH : name == "pop" ? FORM_POP : FORM_PLAIN;
    if( form != FORM_PLAIN ) {
        LEXADVANCE();
        HEXPECTLPAREN();
        name = TXTLOWERCOPY(LEXTOKENTEXT());
    }

    int id = findpragma(name);
    if( id == PRAGMA_COUNT || (form != FORM_PLAIN && !(pragmas[id].flags & PRAGMA_STACK)) ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return form == FORM_PLAIN ? HSKIPTOTOKEN(TK_EOL) : HSKIPTOTOKEN(')', true);
    }
    LEXADVANCE();

    int64_t value;
    if( !newpragmavalue(form, id, value) ) return;
    if( id == PRAGMA_ONCE ) COREMARKONCE();
    else if( id == PRAGMA_RESERVE ) reserve();
    else setpragma(pragmas[id], value);

    // The closing parenthesis is checked last, so the option has already changed when it is found
    // to be lacking.
    if( form != FORM_PLAIN ) HEXPECTRPAREN();
}
