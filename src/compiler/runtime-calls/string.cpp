// Calls for strings: assignment, concatenation, comparison, conversion, and the text functions.

#include "runtime-calls/string.h"

#include "ast/const.h"
#include "ast/conv.h"
#include "ast/place.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/escape.h"
#include "core/text.h"
#include "runtime-calls/array.h"
#include "symbols/const.h"

#include <algorithm>

// The routine for one of two cases
#define EITHER( condition, yes, no ) ((condition) ? RTLNAME(yes) : RTLNAME(no))

// Builds the calls for string statements and text functions, choosing between 8-bit and wide
// routines by the operands' types and passing the room of a text beside it where the routine asks
// for it. Texts that hold zeros are first wrapped by withzeros, since their bytes behind a zero
// would be lost otherwise. Arguments are evaluated from the last one on, so evaluateleftfirst
// rearranges calls where that order shows. Some constants and literals are converted on the spot
// and need no call. A builder that yields null has failed, and its caller must pass that on.
static bool iswide(DTYPE type) { return DTYPEPLAIN(type) == DT_WSTRING; }
static bool sametype(DTYPE a, DTYPE b) { return DTYPEPLAIN(a) == DTYPEPLAIN(b); }

// A literal is left out because its length is known; a text of fixed length in the qb dialect,
// because there zeros are ordinary characters.
bool RTLENDSATZERO(const ASTNODEREC *text) {
    const DTYPE type = DTYPEPLAIN(text->type);
    return (type == DT_ZSTRING && !ASTLITSTRSYMOF(text)) || (type == DT_FIXSTR && !COREISQB());
}

// A literal can hold bytes of all kinds, and in the classic dialect a text of fixed length: they don't end at the first
// zero.
static bool holdszeros(const ASTNODEREC *text) {
    const DTYPE type = DTYPEPLAIN(text->type);
    // In the qb dialect the answer is yes without a look at the content, which is not known here.
    if( type == DT_FIXSTR ) return COREISQB();
    const SYMBOLREC *literal = type == DT_ZSTRING ? ASTLITSTRSYMOF(text) : nullptr;
    if( !literal ) return false;
    const std::string_view marked = SYMBLITTEXT(literal);  // where a zero is an escape: few have one
    // The search for the escape character is the cheap test and spares most literals the decoding.
    return marked.find(TXT_ESC) != marked.npos && TXTDECODEESCAPES(marked).find('\0') != std::string::npos;
}

static ASTNODEREC *withzeros(ASTNODEREC *text) { return holdszeros(text) ? RTLCALLSTRALLOCTEMPDESC(text) : text; }

// The type must change along with the node: the text is now a call with a result of its own type,
// and the room computed from the old type would not fit it.
static void withzeros(ASTNODEREC *&text, DTYPE &type) {
    if( !holdszeros(text) ) return;
    text = withzeros(text);
    type = DTYPEPLAIN(text->type);
}

// Shortens literals in place, also inside a concatenation, and tells whether any was changed.
// Other operands stay as they are.
bool RTLCUTATZERO(ASTNODEREC *&text) {
    if( text->kind == NODE_BOP ) {
        // Kept in a variable so that the right side is visited as well; a plain || on the two
        // calls would stop after a hit on the left.
        const bool left = RTLCUTATZERO(text->left);
        return RTLCUTATZERO(text->right) || left;
    }
    const SYMBOLREC *literal = ASTLITSTRSYMOF(text);
    if( !literal || !holdszeros(text) ) return false;
    // Passing c_str() does the cutting: a C string ends at the first zero, so "II*\0" becomes
    // "II*".
    text = ASTCREATESTRLIT(TXTDECODEESCAPES(SYMBLITTEXT(literal)).c_str());
    return true;
}

// ---- assignment

// These routines return their target, which nobody reads: without a type the C text keeps no variable for it.
static ASTNODEREC *withoutresult(ASTNODEREC *call) {
    if( call ) ASTSETNODETYPE(call, DT_ANY);
    return call;
}

static ASTNODEREC *RTLCALLWSTRASSIGNTOA(ASTNODEREC *target, DTYPE targettype, ASTNODEREC *source, bool isinit) {
    return RTLCALL(EITHER( isinit, "zq_WstrAssignToA_Init", "zq_WstrAssignToA" ),
                   { { target, DTYPEPLAIN(targettype) }, RTLSTRSIZEARG(target, targettype),
                     source, RTLFIXEDARG(targettype) });
}

static ASTNODEREC *RTLCALLWSTRASSIGNFROMA(ASTNODEREC *target, ASTNODEREC *source, DTYPE sourcetype) {
    return RTLCALL("zq_WstrAssignFromA",
                   { target, RTLSTRSIZEARG(target, DT_WSTRING), source, RTLSTRSIZEARG(source, sourcetype) });
}

ASTNODEREC *RTLCALLSTRASSIGN(ASTNODEREC *target, ASTNODEREC *source, bool isinit) {
    const DTYPE type = DTYPEPLAIN(target->type);  // what may not change gets its first value here too
    // The wide source is tested first, so two wide texts must not come here; RTLCALLWSTRASSIGN
    // takes those.
    if( RTLISWIDE(source) ) return RTLCALLWSTRASSIGNTOA(target, type, source, isinit);
    if( iswide(type) ) return RTLCALLWSTRASSIGNFROMA(target, source, source->type);

    // Before the call is built, because RTLSTRSIZEARG must see the wrapped text and not the
    // literal.
    source = withzeros(source);
    return withoutresult(RTLCALL(EITHER( isinit, "zq_StrInit", "zq_StrAssign" ),
                                 { { target, type }, RTLSTRSIZEARG(target),
                                   source, RTLSTRSIZEARG(source), RTLFIXEDARG(type) }));
}

ASTNODEREC *RTLCALLWSTRASSIGN(ASTNODEREC *target, ASTNODEREC *source, bool isinit) {
    if( sametype(target->type, source->type) )
        return RTLCALL("zq_WstrAssign", { target, RTLSTRSIZEARG(target), source });
    if( RTLISWIDE(target) ) return RTLCALLWSTRASSIGNFROMA(target, source, source->type);
    return RTLCALLWSTRASSIGNTOA(target, target->type, source, isinit);
}

// Walks a tree by looping to the right and recursing to the left, and turns an initialisation
// whose target names the symbol into an assignment.
static void replacetexts(ASTNODEREC *tree, const SYMBOLREC *target) {
    for( ; tree; tree = tree->right ) {
        const bool isinit = tree->kind == NODE_CALL && tree->sym == RTLPROC("zq_StrInit");
        if( isinit && ASTTREENAMESSYM(target, tree->call.lastarg->left) ) {  // the arguments stand in reverse
            // Both routines are given the same five arguments in RTLCALLSTRASSIGN, so exchanging
            // the symbol is enough. ASTNEEDPROC is called because this use of the routine did not
            // come about through a new call node.
            tree->sym = RTLPROC("zq_StrAssign");
            ASTNEEDPROC(tree->sym);
        }
        replacetexts(tree->left, target);
    }
}

// The statements hang together by next and each is a tree by left and right, so the loop takes the
// one and replacetexts the other.
void RTLREPLACERETURNEDTEXTS(const ASTNODEREC *proc, const SYMBOLREC *result) {
    for( ASTNODEREC *stmt = proc->left; stmt; stmt = stmt->next ) replacetexts(stmt, result);
}

// Source and target keep their own types; the room that follows each tells the routine what kind
// of text it has.
ASTNODEREC *RTLCALLSTRCONCATASSIGN(ASTNODEREC *target, ASTNODEREC *source, bool byref) {
    source = withzeros(source);
    return withoutresult(RTLCALL(EITHER( byref, "zq_StrConcatByref", "zq_StrConcatAssign" ),
                                 { { target, DTYPEPLAIN(target->type) }, RTLSTRSIZEARG(target),
                                   { source, source->type }, RTLSTRSIZEARG(source), RTLFIXEDARG(target->type) }));
}

ASTNODEREC *RTLCALLWSTRCONCATASSIGN(ASTNODEREC *target, ASTNODEREC *source) {
    return withoutresult(RTLCALL("zq_WstrConcatAssign", { target, RTLSTRSIZEARG(target, DT_WSTRING), source }));
}

ASTNODEREC *RTLCALLSTRCOPYBACK(ASTNODEREC *target, ASTNODEREC *text, ASTNODEREC *original) {
    return RTLCALL("zq_StrCopyBack", { { target, DTYPEPLAIN(target->type) }, RTLSTRSIZEARG(target), text, original });
}

bool RTLCALLSTRSWAP(ASTNODEREC *left, ASTNODEREC *right) {
    const int64_t room = RTLSTRSIZEARG(left);
    // Two fixed texts of the same known room, such as two of 10 bytes, can be exchanged as plain
    // memory. Room 0 means unknown and must take the call.
    const bool    arefixed = RTLFIXEDARG(left->type) && RTLFIXEDARG(right->type);
    if( arefixed && room > 0 && room == RTLSTRSIZEARG(right) ) return RTLCALLMEMSWAP(left, right);  // zeros, too
    // Both sides are passed as DT_STRING whatever they are; the room and the flag for a fixed
    // length carry the difference.
    return RTLAPPEND(RTLCALL("zq_StrSwap", { { left, DT_STRING }, RTLSTRSIZEARG(left), RTLFIXEDARG(left->type),
                                             { right, DT_STRING }, RTLSTRSIZEARG(right), RTLFIXEDARG(right->type) }));
}

bool RTLCALLWSTRSWAP(ASTNODEREC *left, ASTNODEREC *right) {
    return RTLAPPEND(RTLCALL("zq_WstrSwap", { left, RTLSTRSIZEARG(left), right, RTLSTRSIZEARG(right) }));
}

// ---- concatenation and comparison

// The routine makes a record for its result; the one that a caller could offer would only take room
// in its frame, and gcc's time by the thousand.
static RTLARG norecord() { return { ASTCREATECONSTINT(0), DT_NONE, PARAMMODE_BYVAL }; }

// Arguments are evaluated from the last one on. Where the order of the operands shows, the left one is taken ahead of
// them all.
static ASTNODEREC *evaluateleftfirst(ASTNODEREC *call, bool hasrecord = false) {
    // Expects the left operand to be the call's first parameter, or the second when hasrecord is
    // set.
    if( !call ) return nullptr;
    const SYMBOLREC *first = call->sym->proc.params.head;
    // The arguments stand in reverse: call->right is the last, and going right leads to the first.
    // The loop stops at the one that belongs to the left operand's parameter.
    ASTNODEREC *last = call->right, *left = last;
    while( left->sym != (hasrecord ? first->next : first) ) left = left->right;
    // The last argument is evaluated first, so the left operand's evaluation is linked in front of
    // it. LINK_RIGHT keeps the last argument's own value as the result of the link.
    last->left = ASTCREATELINK(ASTFIXARG(left), last->left, LINK_RIGHT);
    return call;
}

ASTNODEREC *RTLCALLSTRCONCAT(ASTNODEREC *left, DTYPE lefttype, ASTNODEREC *right, DTYPE righttype, bool leftfirst) {
    // Text and type are both passed by reference, so the sizes below match what is really handed
    // over.
    withzeros(left, lefttype);
    withzeros(right, righttype);
    ASTNODEREC *call = RTLCALL("zq_StrConcat", { norecord(), { left, lefttype }, RTLSTRSIZEARG(left, lefttype),
                                                 { right, righttype }, RTLSTRSIZEARG(right, righttype) });
    return leftfirst ? evaluateleftfirst(call, true) : call;
}

static ASTNODEREC *RTLCALLWSTRCONCATWA(ASTNODEREC *left, ASTNODEREC *right, DTYPE righttype) {
    return RTLCALL("zq_WstrConcatWA", { left, { right, righttype }, RTLSTRSIZEARG(right, righttype) });
}

static ASTNODEREC *RTLCALLWSTRCONCATAW(ASTNODEREC *left, DTYPE lefttype, ASTNODEREC *right) {
    return RTLCALL("zq_WstrConcatAW", { { left, lefttype }, RTLSTRSIZEARG(left, lefttype), right });
}

// Two wide texts need no sizes; of a mixed pair the 8-bit one is passed with its type and room.
// The left operand is the first parameter in all three routines, which is why evaluateleftfirst is
// called without a record.
ASTNODEREC *RTLCALLWSTRCONCAT(ASTNODEREC *left, DTYPE lefttype, ASTNODEREC *right, DTYPE righttype, bool leftfirst) {
    ASTNODEREC *call = sametype(lefttype, righttype) ? RTLCALL("zq_WstrConcat", { left, right })
                     : iswide(lefttype)              ? RTLCALLWSTRCONCATWA(left, right, righttype)
                                                     : RTLCALLWSTRCONCATAW(left, lefttype, right);
    return leftfirst ? evaluateleftfirst(call) : call;
}

ASTNODEREC *RTLCALLSTRJOINASSIGN(ASTNODEREC *target, ASTNODEREC *left, ASTNODEREC *right) {
    right = withzeros(right);
    ASTNODEREC *call = RTLCALL("zq_StrJoinAssign", { { target, DT_STRING }, { left, DT_STRING },
                                                     { right, right->type }, RTLSTRSIZEARG(right) });
    // The target takes the first place here, so the left operand is the second parameter, just as
    // behind a record.
    return withoutresult(evaluateleftfirst(call, true));
}

ASTNODEREC *RTLCALLSTRCOMPARE(ASTNODEREC *left, DTYPE lefttype, ASTNODEREC *right, DTYPE righttype) {
    // Asked before the operands are changed: below they may be replaced by shorter literals or
    // wrapped in calls.
    const bool leftfirst = ASTORDERSHOWS(left, right);
    // else `header.magic = !"II*\0"` would never hold
    if( RTLENDSATZERO(left) ) RTLCUTATZERO(right);
    if( RTLENDSATZERO(right) ) RTLCUTATZERO(left);
    // After the cutting, so a literal that has lost its zero is not wrapped. Against a text that
    // ends at a zero, "II*\0" is compared as plain "II*".
    withzeros(left, lefttype);
    withzeros(right, righttype);
    ASTNODEREC *call = RTLCALL("zq_StrCompare", { { left, lefttype }, RTLSTRSIZEARG(left, lefttype),
                                                  { right, righttype }, RTLSTRSIZEARG(right, righttype) });
    return leftfirst ? evaluateleftfirst(call) : call;
}

ASTNODEREC *RTLCALLWSTRCOMPARE(ASTNODEREC *left, ASTNODEREC *right) {
    const bool  leftfirst = ASTORDERSHOWS(left, right);
    ASTNODEREC *call = RTLCALL("zq_WstrCompare", { left, right });
    return leftfirst ? evaluateleftfirst(call) : call;
}

ASTNODEREC *RTLCALLSTRRANK(ASTNODEREC *text) { return RTLCALL("zq_StrRank", { text }); }

// As the routine counts: there is room for the longer texts behind each byte.
std::optional<int64_t> RTLRANKOF(const ASTNODEREC *text) {
    // Answers at compile time for literals of at most one byte; the length counts the terminator,
    // hence 2. "A" is byte 65 and gives 130, and a "B" 132, which leaves 131 for the longer texts
    // that begin with "A".
    const SYMBOLREC *literal = DTYPEPLAIN(text->type) == DT_ZSTRING ? ASTLITSTRSYMOF(text) : nullptr;
    if( !literal || literal->length > 2 ) return {};
    const std::string bytes = TXTDECODEESCAPES(SYMBLITTEXT(literal));
    return bytes.empty() ? -1 : 2 * int64_t(uint8_t(bytes[0]));
}

// ---- temporaries

ASTNODEREC *RTLCALLSTRDELETE(ASTNODEREC *expr) {
    // The result of a call is a temporary and has its own routine; a variable goes to
    // zq_StrDelete. Wide texts held by pointer are told apart first.
    const DTYPE type = DTYPEPLAIN(expr->type);
    if( type == DT_WSTRINGPTR ) return RTLCALL("zq_WstrDelete", { { expr, type } });
    return RTLCALL(EITHER( expr->kind == NODE_CALL, "zq_hStrDelTemp", "zq_StrDelete" ), { { expr, type } });
}

ASTNODEREC *RTLCALLSTRALLOCTEMPRESULT(ASTNODEREC *expr) {
    return RTLCALL("zq_StrAllocTempResult", { { expr, DT_STRING } });
}

ASTNODEREC *RTLCALLSTRALLOCTEMPDESC(ASTNODEREC *expr) {
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_ZSTRING:
        // The length of a literal is known, so its zeros survive: "a\0b" has length 4 with the
        // terminator, and 3 is passed.
        if( const SYMBOLREC *literal = ASTLITSTRSYMOF(expr) )
            return RTLCALL("zq_StrAllocTempDescZEx", { expr, literal->length - 1 });
        return RTLCALL("zq_StrAllocTempDescZ", { expr });
    case DT_FIXSTR:
        // The two differ by dialect because a fixed text ends at a zero outside qb and not within
        // it, as in RTLENDSATZERO.
        return RTLCALL(EITHER( COREISQB(), "zq_StrAllocTempDescQB", "zq_StrAllocTempDescF" ),
                       { expr, RTLSTRSIZEARG(expr) });
    default:        return nullptr;
    }
}

// RTLPROC reports an error for a name without a declaration, so the routines listed must exist in
// every dialect that gets here.
static bool iscallof(std::initializer_list<RTLNAME> routines, const ASTNODEREC *expr) {
    return expr->kind == NODE_CALL
           && std::ranges::any_of(routines, [&](RTLNAME routine) { return expr->sym == RTLPROC(routine); });
}

bool RTLISTEMPDESC(const ASTNODEREC *expr) {
    return iscallof({ "zq_StrAllocTempDescF", "zq_StrAllocTempDescQB", "zq_StrAllocTempDescZ" }, expr);
}

// A copy is MID from the first character with the length -1 for all the rest, which also leaves
// the choice between 8-bit and wide to RTLCALLSTRMID.
ASTNODEREC *RTLCALLSTRCOPY(ASTNODEREC *text) {
    constexpr int WHOLE_REST = -1;
    return RTLCALLSTRMID(text, ASTCREATECONSTINT(1), ASTCREATECONSTINT(WHOLE_REST));
}

ASTNODEREC *RTLCALLWSTRALLOC(ASTNODEREC *count) { return RTLCALL("zq_WstrAlloc", { count }); }

// ---- conversion between numbers and texts

ASTNODEREC *RTLCALLWSTRTOSTR(ASTNODEREC *expr) { return RTLCALL("zq_WstrToStr", { expr }); }
static ASTNODEREC *RTLCALLSTRTOWSTR(ASTNODEREC *expr) { return RTLCALL("zq_StrToWstr", { expr }); }

namespace {
// The routines that take a number and give its text
struct TOSTRFAMILY {
    RTLNAME boolean, single, dbl;
    RTLINTEGERROUTINES integers;
};
}

// The types up to INTEGER share one routine for each sign, and the 64-bit types have their own.
// The order is that of RTLINTEGERROUTINES, from byte to ulongint.
#define FAMILY( boolean, form ) { \
    boolean, "zq_FloatTo" form, "zq_DoubleTo" form, \
    { { "zq_IntTo" form, "zq_UIntTo" form, "zq_IntTo" form, "zq_UIntTo" form, "zq_IntTo" form, "zq_UIntTo" form, \
        "zq_LongintTo" form, "zq_ULongintTo" form } } }

static constexpr TOSTRFAMILY tostr   = FAMILY( "zq_BoolToStr", "Str" );
static constexpr TOSTRFAMILY toqbstr = FAMILY( "zq_BoolToStr", "StrQB" );  // with a blank in front
static constexpr TOSTRFAMILY towstr  = FAMILY( "zq_BoolToWstr", "Wstr" );

// Accepts null, which the conversion of a pointer may give, and returns null for a type that is
// neither boolean, float nor integer.
static ASTNODEREC *numbertotext(const TOSTRFAMILY &family, ASTNODEREC *expr) {
    if( !expr ) return nullptr;
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_BOOLEAN: return RTLCALL(family.boolean, { expr });
    case DT_SINGLE:  return RTLCALL(family.single, { expr });
    case DT_DOUBLE:  return RTLCALL(family.dbl, { expr });
    }
    const RTLNAME *routine = RTLINTEGERROUTINE(family.integers, expr->type);
    return routine ? RTLCALL(*routine, { expr }) : nullptr;
}

static ASTNODEREC *pointertonumber(ASTNODEREC *expr) {
    return DTYPEISPTR(expr->type) ? ASTCREATECONV(DT_UINTEGER, nullptr, expr) : expr;
}

ASTNODEREC *RTLCALLTOSTR(ASTNODEREC *expr, bool qbpadding) {
    if( expr->kind == NODE_CONST ) {
        // The blank stands where a minus sign would: 5 becomes " 5" and -5 stays "-5". Booleans
        // get none, as with the routines of toqbstr.
        std::string text = qbpadding && DTYPEPLAIN(expr->type) != DT_BOOLEAN && ASTCONSTNOTNEGATIVE(expr) ? " " : "";
        return ASTCREATESTRLIT(text += ASTCONSTTOSTR(expr));
    }
    // A wide literal is narrowed here; other wide texts need the call below.
    if( RTLISWIDE(expr) )
        if( const SYMBOLREC *literal = ASTLITSTRSYMOF(expr) )
            return ASTCREATESTRLIT(SYMBLITTONARROW(literal));

    // Before the switch, because an object with a cast to a text has a new type from here on. What
    // is still a structure then goes through a general conversion.
    ASTUDTCASTTOSTR(expr);
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_ZSTRING: case DT_STRING: case DT_FIXSTR: return expr;
    case DT_WSTRING: return RTLCALLWSTRTOSTR(expr);
    case DT_STRUCT:  return ASTCREATECONV(DT_STRING, nullptr, expr);
    default:         return numbertotext(qbpadding ? toqbstr : tostr, pointertonumber(expr));
    }
}

// As an 8-bit text it would lose nothing.
static ASTNODEREC *unwanted(ASTNODEREC *widetext) {
    if( widetext ) widetext->wideness = WIDE_ASCII;
    return widetext;
}

ASTNODEREC *RTLCALLTOWSTR(ASTNODEREC *expr) {
    // Constants and 8-bit literals become wide literals at once, so no conversion is left for run
    // time.
    if( expr->kind == NODE_CONST ) return ASTCREATEWSTRLIT(ASTCONSTTOWSTR(expr));
    if( DTYPEPLAIN(expr->type) == DT_ZSTRING )
        if( const SYMBOLREC *literal = ASTLITSTRSYMOF(expr) )
            return ASTCREATEVAR(SYMBWSTRLITERALVAR(SYMBLITTOWIDE(literal)));

    ASTUDTCASTTOSTR(expr);
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_WSTRING: return expr;
    case DT_ZSTRING: case DT_STRING: case DT_FIXSTR: return unwanted(RTLCALLSTRTOWSTR(expr));
    case DT_STRUCT: {
        ASTNODEREC *text = ASTCREATECONV(DT_STRING, nullptr, expr);  // may be a pointer to characters
        // The second round handles what the cast gave, widening it if needed. It can't go on for
        // ever, since the type is no longer a structure. Anything else is returned unchanged, null
        // included.
        return text && SYMBISSTRING(text->type) ? RTLCALLTOWSTR(text) : text;
    }
    default:         return unwanted(numbertotext(towstr, pointertonumber(expr)));
    }
}

// Types below INTEGER borrow its routines; RTLCALLVAL converts the result down afterwards.
static constexpr RTLINTEGERROUTINES valintegers = { {
    "valint", "valuint", "valint", "valuint", "valint", "valuint", "vallng", "valulng"
} };

// The routine for 8-bit or for wide texts. A program's own overloads of the name don't serve conversions.
static SYMBOLREC *valoverload(SYMBOLREC *proc, bool wide) {
    // Goes through the overloads until one is the library's own and takes the wanted kind of text
    // in its first parameter; null when the chain ends.
    while( proc && !((proc->stats & STAT_RTL) && iswide(proc->proc.params.head->type) == wide) )
        proc = proc->proc.nextoverload;
    return proc;
}

ASTNODEREC *RTLCALLVAL(ASTNODEREC *expr, DTYPE type) {
    if( DTYPEISPTR(type) ) {
        ERRPOSTTOKEN(ERR_TYPE_MISMATCH);
        return nullptr;
    }
    const RTLNAME *routine;
    // Static because routine keeps the address of one of them after the switch.
    static constexpr RTLNAME val = "val", valbool = "zq_VALBOOL";
    switch( DTYPEPLAIN(type) ) {
    case DT_STRUCT:  return ASTCREATECONV(type, nullptr, expr);
    case DT_BOOLEAN: routine = &valbool; break;
    case DT_SINGLE: case DT_DOUBLE: routine = &val; break;
    case DT_ZSTRING: return nullptr;
    // Null for a type that is no integer; the lines below then return null as well.
    default:         routine = RTLINTEGERROUTINE(valintegers, type); break;
    }
    SYMBOLREC  *proc = routine ? valoverload(RTLPROC(*routine), RTLISWIDE(expr)) : nullptr;
    ASTNODEREC *call = proc ? RTLCALL(proc, { expr }) : nullptr;
    // The routine's result can be wider than asked for: a UBYTE is read by valuint and converted
    // here.
    return call ? ASTCREATECONV(type, nullptr, call) : nullptr;
}

// ---- the text functions

ASTNODEREC *RTLCALLSTRMID(ASTNODEREC *text, ASTNODEREC *start, ASTNODEREC *length) {
    // The cast comes first because the choice of the routine depends on the type that the text has
    // after it. The other text functions keep this order too.
    ASTUDTCASTTOSTR(text);
    return RTLCALL(EITHER( RTLISWIDE(text), "zq_WstrMid", "zq_StrMid" ), { text, start, length });
}

// The call is already appended when it is returned, so it must not be appended again. Null says
// that it could not be built.
ASTNODEREC *RTLCALLSTRASSIGNMID(ASTNODEREC *target, ASTNODEREC *start, ASTNODEREC *length, ASTNODEREC *source) {
    ASTUDTCASTTOSTR(target);
    ASTNODEREC *call = RTLISWIDE(target) ? RTLCALL("zq_WstrAssignMid",
                                                   { target, RTLSTRSIZEARG(target), start, length, source })
                                         : RTLCALL("zq_StrAssignMid", { target, start, length, source });
    // The wide routine gets the target's room as well; the 8-bit one does without it.
    RTLAPPEND(call);
    return call;
}

bool RTLCALLSTRLRSET(ASTNODEREC *target, ASTNODEREC *source, bool isright) {
    return RTLAPPEND(RTLCALL(RTLISWIDE(target) ? EITHER( isright, "zq_WstrRset", "zq_WstrLset" )
                                               : EITHER( isright, "zq_StrRset", "zq_StrLset" ), { target, source }));
}

// All literals are wide in some sources: "-" is a byte, "═" has three.
static bool isbyte(const ASTNODEREC *fill) {
    // Another expression gives false, because its content is not known at compile time.
    const SYMBOLREC *literal = ASTLITSTRSYMOF(fill);
    return literal && SYMBLITTONARROW(literal).size() == 1;
}

ASTNODEREC *RTLCALLSTRFILL(ASTNODEREC *count, ASTNODEREC *fill) {
    if( RTLISWIDE(fill) ) {
        // The count is one of characters: three of "═" are filled as a wide text and then
        // narrowed, where the 8-bit routine would not see it as one character.
        if( !isbyte(fill) ) return RTLCALLWSTRTOSTR(RTLCALLWSTRFILL(count, fill));
        fill = RTLCALLTOSTR(fill);
    }
    // What is no text is a character code, and that has its own routine.
    const DTYPE type = DTYPEPLAIN(fill->type);
    const bool  istext = type == DT_ZSTRING || type == DT_STRING || type == DT_FIXSTR;
    return RTLCALL(EITHER( istext, "zq_StrFill2", "zq_StrFill1" ), { count, fill });
}

ASTNODEREC *RTLCALLWSTRFILL(ASTNODEREC *count, ASTNODEREC *fill) {
    // An 8-bit fill is widened first, so that what is not wide afterwards can be taken for a
    // character code.
    if( SYMBISSTRING(fill->type) ) fill = RTLCALLTOWSTR(fill);
    return RTLCALL(EITHER( RTLISWIDE(fill), "zq_WstrFill2", "zq_WstrFill1" ), { count, fill });
}

ASTNODEREC *RTLCALLSTRLEN(ASTNODEREC *text) {
    // Every kind is passed as DT_STRING, with the room beside it to tell the routine which one it
    // is.
    return RTLCALL("zq_StrLen", { { text, DT_STRING }, RTLSTRSIZEARG(text) });
}
ASTNODEREC *RTLCALLWSTRLEN(ASTNODEREC *text) { return RTLCALL("zq_WstrLen", { text }); }

ASTNODEREC *RTLCALLSTRASC(ASTNODEREC *text, ASTNODEREC *position) {
    ASTUDTCASTTOSTR(text);
    // Without a position the first character is meant.
    return RTLCALL(EITHER( RTLISWIDE(text), "zq_WstrAsc", "zq_ASC" ),
                   { text, position ? position : ASTCREATECONSTINT(1) });
}

static ASTNODEREC *charactercode(ASTNODEREC *code, int number) {
    const DTYPE type = DTYPEPLAIN(code->type);
    // Numbers pass, floats included. ZSTRING and WSTRING are named apart from the test of the
    // class, so that these texts are refused as well.
    if( DTYPEROWOF(type).cls > DTCLASS_FLOAT || type == DT_ZSTRING || type == DT_WSTRING ) {
        ERRPOSTLINE(ERR_ARGUMENT_TYPE_MISMATCH, "at parameter: " + std::to_string(number));
        return nullptr;
    }
    return type == DT_INTEGER ? code : ASTCREATECONV(DT_INTEGER, nullptr, code);
}

ASTNODEREC *RTLCALLSTRCHR(const std::vector<ASTNODEREC *> &codes, bool wide) {
    // The routine takes any number of codes, so their count goes first and the codes are added one
    // by one.
    ASTNODEREC *call = RTLCALL(EITHER( wide, "zq_WstrChr", "zq_CHR" ), { codes.size() });
    if( !call ) return nullptr;
    int number = 0;
    for( ASTNODEREC *code : codes ) {
        // Each code is made an INTEGER, since a variable argument has no parameter type to convert
        // it. The number serves the error message and starts at 1.
        code = charactercode(code, ++number);
        if( !code || !RTLADDARG(call, { code, DT_INTEGER }) ) return nullptr;
    }
    return call;
}

// The position counts as MID of the text does: characters of a wide one, bytes of a STRING.
static void samekind(ASTNODEREC *&text, ASTNODEREC *&pattern) {
    // The text alone is asked, not the pattern. The pair is narrowed when literals don't join, or
    // when the text has no mark of wideness beyond WIDE_ASKED.
    if( !ASTLITERALSJOIN() || !(ASTWIDENESS(text) & ~WIDE_ASKED) ) ASTNARROWPAIR(text, pattern);
}

ASTNODEREC *RTLCALLSTRINSTR(ASTNODEREC *start, ASTNODEREC *text, ASTNODEREC *pattern, bool any) {
    ASTUDTCASTTOSTR(text);
    ASTUDTCASTTOSTR(pattern);
    // Must come before the routine is chosen: it can change both nodes, and the type of the text
    // then decides for the two of them.
    samekind(text, pattern);
    return RTLCALL(RTLISWIDE(text) ? EITHER( any, "zq_WstrInstrAny", "zq_WstrInstr" )
                                   : EITHER( any, "zq_StrInstrAny", "zq_StrInstr" ),
                   { start, text, pattern });
}

ASTNODEREC *RTLCALLSTRINSTRREV(ASTNODEREC *start, ASTNODEREC *text, ASTNODEREC *pattern, bool any) {
    ASTUDTCASTTOSTR(text);
    ASTUDTCASTTOSTR(pattern);
    samekind(text, pattern);
    // The start goes last here, while the search from the front takes it first.
    return RTLCALL(RTLISWIDE(text) ? EITHER( any, "zq_WstrInstrRevAny", "zq_WstrInstrRev" )
                                   : EITHER( any, "zq_StrInstrRevAny", "zq_StrInstrRev" ), { text, pattern, start });
}

namespace {
// The callers fill this by position: three routines for 8-bit texts, then the same three for wide
// ones.
struct TRIMFAMILY {
    RTLNAME blanks, any, pattern;
    RTLNAME wideblanks, wideany, widepattern;
};
}

static ASTNODEREC *trim(const TRIMFAMILY &family, ASTNODEREC *text, ASTNODEREC *chars, bool any) {
    ASTUDTCASTTOSTR(text);
    if( chars ) ASTUDTCASTTOSTR(chars);
    const bool wide = RTLISWIDE(text);
    // Tested before chars, because a set of characters arrives in chars too and would be taken for
    // a pattern. So any must come with chars. The text's type decides between narrow and wide,
    // whatever chars is.
    if( any ) return RTLCALL(wide ? family.wideany : family.any, { text, chars });
    if( chars ) return RTLCALL(wide ? family.widepattern : family.pattern, { text, chars });
    return RTLCALL(wide ? family.wideblanks : family.blanks, { text });
}

ASTNODEREC *RTLCALLSTRTRIM(ASTNODEREC *text, ASTNODEREC *chars, bool any) {
    return trim({ "zq_TRIM", "zq_TrimAny", "zq_TrimEx", "zq_WstrTrim", "zq_WstrTrimAny", "zq_WstrTrimEx" },
                text, chars, any);
}
ASTNODEREC *RTLCALLSTRRTRIM(ASTNODEREC *text, ASTNODEREC *chars, bool any) {
    return trim({ "zq_RTRIM", "zq_RTrimAny", "zq_RTrimEx", "zq_WstrRTrim", "zq_WstrRTrimAny", "zq_WstrRTrimEx" },
                text, chars, any);
}
ASTNODEREC *RTLCALLSTRLTRIM(ASTNODEREC *text, ASTNODEREC *chars, bool any) {
    return trim({ "zq_LTRIM", "zq_LTrimAny", "zq_LTrimEx", "zq_WstrLTrim", "zq_WstrLTrimAny", "zq_WstrLTrimEx" },
                text, chars, any);
}

// ---- LCASE and UCASE

constexpr int CASEMODE_ASCII = 1;

template<class T>
static T withcase(T text, bool lower) {
    // Letters outside A to Z and a to z stay as they are. The distance is 32, so "a", 97, becomes
    // 65. The text is a copy, and the literal it came from is untouched.
    for( auto &c : text ) {
        if( lower && c >= 'A' && c <= 'Z' ) c += 'a' - 'A';
        else if( !lower && c >= 'a' && c <= 'z' ) c -= 'a' - 'A';
    }
    return text;
}

// Null for a literal with escape sequences.
static SYMBOLREC *foldcase(const SYMBOLREC *literal, bool lower) {
    if( iswide(literal->type) ) {
        const std::u16string_view text = SYMBLITWTEXT(literal);
        // Folding works on the stored form, where it would also change letters that belong to an
        // escape sequence.
        if( text.find(TXT_ESC) != text.npos ) return nullptr;
        return SYMBWSTRLITERALVAR(withcase(std::u16string(text), lower));
    }
    const std::string_view text = SYMBLITTEXT(literal);
    // The length counts the real bytes and the terminator: "abc" has 3 stored and length 4. With
    // an escape sequence the stored text is longer than what it stands for, and the two don't
    // match.
    if( literal->length != int64_t(text.size()) + 1 ) return nullptr;
    return SYMBSTRLITERALVAR(withcase(std::string(text), lower));
}

ASTNODEREC *RTLCALLSTRCASE(ASTNODEREC *text, ASTNODEREC *mode, bool lower) {
    const SYMBOLREC *literal = ASTLITSTRSYMOF(text);
    // Only a constant ASCII mode can be worked out here; for other modes, or when foldcase gives
    // null, the call below does the work at run time.
    if( literal && mode && mode->kind == NODE_CONST && ASTCONSTGETINT(mode) == CASEMODE_ASCII )
        if( SYMBOLREC *folded = foldcase(literal, lower) ) return ASTCREATEVAR(folded);

    ASTUDTCASTTOSTR(text);
    ASTNODEREC *call = RTLCALL(RTLISWIDE(text) ? EITHER( lower, "zq_WstrLcase2", "zq_WstrUcase2" )
                                               : EITHER( lower, "zq_StrLcase2", "zq_StrUcase2" ),
                               { text, mode });
    if( call && !lower && call->wideness & WIDE_LATIN ) call->wideness |= WIDE_LETTERS;  // of "ÿ" it makes U+0178
    return call;
}
