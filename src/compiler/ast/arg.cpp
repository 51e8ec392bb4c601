// Arguments: each is matched with its parameter and brought to the form in which it is passed.

#include "ast/arg.h"

#include "ast/assign.h"
#include "ast/build.h"
#include "ast/call.h"
#include "ast/conv.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/optimiser/opt.h"
#include "ast/place.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "core/habits.h"
#include "runtime-calls/string.h"
#include "symbols/access.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/var.h"

// Set while a CAST operator or a constructor is called for an argument: its own argument gets none.
static bool incast, inctor;

namespace {
// Lowers the flag on each way out, early returns included. It sets false rather than the former
// value, so guards on one flag must not nest: ASTARGCONSTRUCT and convertudt test theirs before
// they raise it.
class GUARD {
    bool &flag;

public:
    explicit GUARD(bool &f) : flag(f) { flag = true; }
    ~GUARD() { flag = false; }
};
}

// Returns false so that callers can report and fail in one expression, as in "passed ||
// reportmismatch()".
static bool reportmismatch() {
    ERRPOSTTOKEN(ERR_ARGUMENT_TYPE_MISMATCH);
    return false;
}

// A number's place, which the procedure may change, takes no value instead.
static bool reportmismatch(const SYMBOLREC *param, const ASTNODEREC *arg) {
    // The note about values is given for BYVAL and text parameters; for other ones it stays empty.
    const bool takesvalue = param->param.mode == PARAMMODE_BYVAL || SYMBISSTRING(param->type);
    const ERRNOTE note([=] { return takesvalue ? ERRVALUENOTE(param->type, arg->left->type) : std::string(); });
    return reportmismatch();
}

// ---- passing by reference

// The runtime library reads or writes a text at once, and a record where records are copied or swapped. CLEAR, PUT and
// GET of no bytes may be given the address of nothing, as the program's own procedures.
static bool isused(const ASTNODEREC *call, DTYPE type) {
    // The answer is kept in the argument's `isused` and reaches ASTCREATEADDROF from there.
    if( SYMBISSTRING(type) ) return call->call.isrtl && call->sym != RTLPROC("clear");
    return DTYPEISUDT(type) && (call->sym->attrib & ATTR_GENERATED || call->sym == RTLPROC("zq_MemSwap"));
}

// Turns the argument into the address of its memory, typed as a pointer to the parameter's type.
// Conversions that do nothing are taken off first, since the address is that of the memory beneath
// them.
static void passaddress(SYMBOLREC *param, ASTNODEREC *arg) {
    ASTNODEREC *address = ASTCREATEADDROF(ASTSTRIPNOOPCONV(arg->left), arg->arg.isused);
    arg->left     = ASTCREATECONV(DTYPEADDPTR(param->type),
                                  param->subtype, address, CONV_DONTWARNCONST | CONV_DONTCHKPTR);
    // The address is now a value to be passed as it is. With the old mode kept, it might be taken
    // for something whose address is still wanted.
    arg->arg.mode = PARAMMODE_BYVAL;
    arg->arg.isplace = true;
}

static void passbyref(SYMBOLREC *param, ASTNODEREC *arg) {
    ASTNODEREC *expr = arg->left;
    const ASTNODEREC *inner = ASTPEELNOOPCONV(expr);
    if( inner->kind == NODE_CALL && SYMBISSTRING(inner->type) ) return;  // a text result is an address already
    // A value such as "a + 1" has no address, so it goes into a temporary first. What the
    // procedure stores there is lost.
    if( !ASTDENOTESMEMORY(inner) ) {
        SYMBOLREC *temp = SYMBADDTEMPVAR(expr->type, expr->subtype);
        arg->left = ASTCREATELINK(ASTCREATEASSIGN(ASTCREATEVAR(temp), expr, ASSIGN_DONTCHKPTR | ASSIGN_ISINIT),
                                  ASTCREATEVAR(temp), LINK_RIGHT);
    }
    passaddress(param, arg);
}

// ---- texts

// clear T; T = expr
static ASTNODEREC *filltemp(SYMBOLREC *&temp, ASTNODEREC *expr) {
    // The temporary is tracked, so it is destroyed behind the statement. It is cleared ahead of
    // the assignment, which would otherwise find garbage in its descriptor.
    temp = SYMBADDTEMPVAR(DT_STRING);
    ASTTRACKTEMP(temp);
    ASTNODEREC *clear = ASTCREATELINK(ASTCLEARVAR(temp), ASTBEGINLIFE(temp));
    return ASTCREATELINK(clear, RTLCALLSTRASSIGN(ASTCREATEVAR(temp), expr));
}

// The link first fills the temporary and then stands for it, so the result can be used like a
// variable.
static ASTNODEREC *ASTSTRARGTOTEMP(ASTNODEREC *expr) {
    SYMBOLREC  *temp;
    ASTNODEREC *fill = filltemp(temp, expr);
    return ASTCREATELINK(fill, ASTCREATEVAR(temp), LINK_RIGHT);
}

// For a procedure that may change the text: it is then copied back after the call.
static ASTNODEREC *lendtext(ASTNODEREC *call, ASTNODEREC *expr) {
    // the same element after the call, whatever the call did to its index
    ASTNODEREC *before = ASTREUSEPLACE(expr, call), *place = ASTSIMPLIFYTREE(ASTCOPYTREE(expr));
    SYMBOLREC  *temp, *original;
    before = ASTCREATELINK(before, filltemp(temp, expr));
    // Filled from the first temporary, not from the expression again, so that the expression is
    // evaluated once. This second copy keeps the text as it was before the call.
    before = ASTCREATELINK(before, filltemp(original, ASTCREATEVAR(temp)));

    COPYBACK *entry = LISTTAKENODE(ast.copybacks);
    *entry = { temp, original, place, call->call.copybacks };
    // The newest entry goes to the front and points to those of earlier arguments, so one call can
    // lend several texts.
    call->call.copybacks = entry;
    return ASTCREATELINK(before, ASTCREATEVAR(temp), LINK_RIGHT);
}

static ASTNODEREC *ASTWSTRARGTOTEMP(ASTNODEREC *expr) {
    ASTNODEREC *spill = ASTSPILLADDRTOTEMP(expr);
    return ASTCREATELINK(spill, ASTCREATEADDROF(expr), LINK_RIGHT);
}

// `always`: for runtime routines too
static void ASTSTRARGTOPTR(ASTNODEREC *call, ASTNODEREC *arg, bool always) {
    // Runtime routines get the text in the form it has, unless the caller insists.
    if( !always && call->call.isrtl ) return;
    ASTNODEREC *expr = arg->left;
    arg->arg.isplace = expr->kind != NODE_CALL;
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_STRING:
        // The result of a call has no owner that would free it. In a tracked temporary its
        // characters last until the statement is over.
        if( expr->kind == NODE_CALL ) expr = ASTSTRARGTOTEMP(expr);
        arg->left = ASTSTRDESCDATAPTR(expr);
        break;
    case DT_FIXSTR:
        arg->left = ASTCREATECONV(DT_ZSTRINGPTR, nullptr, ASTCREATEADDROF(expr, arg->arg.isused));
        break;
    case DT_ZSTRING:
        arg->left = ASTCREATEADDROF(expr, arg->arg.isused);
        break;
    case DT_WSTRING:
        arg->left = expr->kind == NODE_CALL ? ASTWSTRARGTOTEMP(expr) : ASTCREATEADDROF(expr, arg->arg.isused);
        break;
    default:
        break;
    }
}

// Chooses what a STRING parameter gets. A STRING variable goes BYREF as it is; a fixed-length text
// that the procedure may change is lent and copied back; runtime routines take a temporary
// descriptor or a call's result; the rest is copied to a temporary.
static ASTNODEREC *ASTSTRARGFORPARAM(ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *expr) {
    const DTYPE type    = DTYPEPLAIN(expr->type);
    const bool  isbyref = param->param.mode == PARAMMODE_BYREF;
    if( isbyref && call->call.isrtl ) {
        if( type == DT_ZSTRING || type == DT_FIXSTR ) return RTLCALLSTRALLOCTEMPDESC(expr);
        if( type == DT_STRING && expr->kind == NODE_CALL ) return expr;
    }
    if( isbyref && type == DT_STRING && expr->kind != NODE_CALL ) return expr;
    // A CONST parameter can't change the text, so a plain copy will do and nothing has to come
    // back.
    const bool maychange = isbyref && !DTYPEISCONST(param->type);
    return maychange && type == DT_FIXSTR ? lendtext(call, expr) : ASTSTRARGTOTEMP(expr);
}

static bool ASTARGTOSTRINGPARAM(ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *arg) {
    if( !SYMBISSTRING(arg->left->type) ) return reportmismatch(param, arg);
    arg->left = ASTSTRARGFORPARAM(call, param, arg->left);
    if( !arg->left ) return false;
    // A call that is left here, for a BYREF parameter, already yields the address of a descriptor;
    // taking an address again would be one level too many.
    if( param->param.mode == PARAMMODE_BYVAL || arg->left->kind != NODE_CALL ) passaddress(param, arg);
    return true;
}

// ---- structures

// A call whose structure comes back in registers.
static bool returnsinregs(const ASTNODEREC *expr) {
    return expr->kind == NODE_CALL && !SYMBPROCHASHIDDENRESULT(expr->sym) && !(expr->sym->pattrib & PATTR_RETURNBYREF);
}

// A structure that comes back in registers has no address, so it is stored in a temporary and that
// one's address is passed. All others have their address taken where they are.
static void passudtbyref(SYMBOLREC *param, ASTNODEREC *arg) {
    arg->left = ASTSTRIPNOOPCONV(arg->left);
    if( !returnsinregs(arg->left) ) {
        passaddress(param, arg);
        return;
    }
    SYMBOLREC  *temp  = SYMBADDTEMPVAR(arg->left->type, arg->left->subtype);
    ASTNODEREC *store = ASTCREATEASSIGN(ASTCREATEVAR(temp), arg->left, ASSIGN_DONTCHKOPOVL | ASSIGN_ISINIT);
    arg->left     = ASTCREATELINK(store, ASTADDROFVAR(temp), LINK_RIGHT);
    arg->arg.mode = PARAMMODE_BYVAL;
}

// Made by the type's constructor or LET.
static ASTNODEREC *copyobject(SYMBOLREC *udt, ASTNODEREC *source, PARAMMODE mode) {
    // Makes the copy in a tracked temporary in one of three ways: an initialiser is expanded right
    // into it, a constructor builds it, or an assignment fills it. Null when none of them works.
    SYMBOLREC *temp = SYMBADDTEMPVAR(DT_STRUCT, udt);
    ASTTRACKTEMP(temp);
    if( source->kind == NODE_TYPEINI ) {
        ASTNODEREC *fill = ASTCREATELINK(ASTTYPEINIEXPANDTOSYM(temp, source), ASTBEGINLIFE(temp));
        return ASTCREATELINK(fill, ASTCREATEVAR(temp), LINK_RIGHT);
    }

    // Tells the two results of ASTCONSTRUCTFROM apart: a constructor call that still needs its
    // instance, or a value that has to be assigned.
    bool isconstructed = false;
    source = ASTCONSTRUCTFROM(temp, source, mode, isconstructed);
    if( !source ) return nullptr;
    if( isconstructed ) return ASTCREATECALLCTOR(ASTSETCTORINSTANCE(source, ASTCREATEVAR(temp)), ASTCREATEVAR(temp));
    ASTNODEREC *store = ASTCREATEASSIGN(ASTCREATEVAR(temp), source, ASSIGN_ISINIT);
    if( store ) return ASTCREATELINK(ASTCREATELINK(store, ASTBEGINLIFE(temp)), ASTCREATEVAR(temp), LINK_RIGHT);
    reportmismatch();
    return nullptr;
}

// Structures and texts need copies that own their contents; other values are simply stored, and
// the stored one is read from then on.
ASTNODEREC *ASTCOPYTOTEMP(ASTNODEREC *expr) {
    if( DTYPEISUDT(expr->type) ) return copyobject(expr->subtype, expr, PARAMMODE_UNSET);
    if( SYMBISSTRING(expr->type) ) return ASTSTRARGTOTEMP(expr);
    ASTNODEREC *store = ASTSPILLTOTEMP(expr);
    return ASTCREATELINK(store, expr, LINK_RIGHT);
}

// The parameter gets a copy of its own.
static bool passcopy(SYMBOLREC *param, ASTNODEREC *arg) {
    // The copy belongs to the caller's statement, where it is destroyed; the parameter is given
    // its address.
    arg->left = copyobject(param->subtype, arg->left, arg->arg.mode);
    if( !arg->left ) return false;
    passaddress(param, arg);
    return true;
}

// An argument has the value of its turn: calls in those whose turn comes later may change the variable.
static void keepvalue(SYMBOLREC *param, ASTNODEREC *arg) {
    // The variable is read into a temporary when the argument has its turn, and the call gets
    // that. The result is a LINK, by which keepearlier knows that it needn't do this again.
    SYMBOLREC  *temp  = SYMBADDTEMPVAR(DTYPEPLAIN(param->type), param->subtype);
    ASTNODEREC *store = ASTCREATEASSIGN(ASTCREATEVAR(temp), arg->left, ASSIGN_DONTCHKOPOVL | ASSIGN_ISINIT);
    arg->left = ASTCREATELINK(store, ASTCREATEVAR(temp), LINK_RIGHT);
}

// A structure that can't be copied byte by byte gets a made copy and goes by address. A plain one
// goes as bytes, and `arg.length` tells how many.
static bool ASTARGUDTBYVAL(SYMBOLREC *param, ASTNODEREC *arg) {
    if( !SYMBSTRUCTPLAINCOPY(param->subtype) ) return passcopy(param, arg);
    const ASTNODEREC *inner = ASTPEELNOOPCONV(arg->left);
    if( inner->kind == NODE_CALL ) {
        arg->left = ASTSTRIPNOOPCONV(arg->left);
        // The call is given the type that it really returns, so that the registers are taken as
        // they come and not as a structure in memory.
        if( returnsinregs(arg->left) )
            ASTSETNODETYPE(arg->left, arg->left->sym->proc.realtype, arg->left->sym->proc.realsubtype);
        else arg->left = ASTCALLWITHRESULTTEMP(arg->left);
    } else if( !(env.backendbits & BACKEND_PUSHESARGS) && ASTHASSIDEEFFECTCALL(arg->right) ) {
        // In "f( g( ), s )" the last argument comes first, so s has its turn before g, which may
        // change it. The arguments whose turn is later are those to the right in the list.
        keepvalue(param, arg);
    }
    arg->arg.length = param->subtype->length;
    return true;
}

// With PASCAL the arguments come in the order of the source: each new one may change those in front of it.
static void keepearlier(const ASTNODEREC *call, const ASTNODEREC *arg) {
    if( (env.backendbits & BACKEND_PUSHESARGS) || call->sym->proc.conv != CALLCONV_PASCAL
        || !ASTHASSIDEEFFECTCALL(arg->left) )
        return;
    // For "f( s, g( ) )" under PASCAL, s is in the list already when g arrives, and gets a
    // temporary now. In the other order nothing has to be done here, as ASTARGUDTBYVAL sees the
    // later ones itself.
    for( ASTNODEREC *earlier = call->right; earlier != arg; earlier = earlier->right ) {
        const bool isplace = earlier->left->kind != NODE_LINK && earlier->left->kind != NODE_CALL;
        // A length above 0 marks a structure passed as bytes. A LINK or a call yields a value of
        // its own, which the new argument can't change.
        if( earlier->arg.length > 0 && isplace ) keepvalue(earlier->sym, earlier);
    }
}

static bool ASTARGCONSTRUCT(SYMBOLREC *param, ASTNODEREC *arg) {
    // False means that no constructor took the argument, and the caller may try something else.
    // With the flag up this is at once the answer, or constructors would be sought for the
    // argument of a constructor.
    if( inctor || !SYMBHASCTOR(param) ) return false;
    bool        isconstructed = false;
    ASTNODEREC *call;
    {
        // The flag is up for the choice of the constructor alone; the passing below runs with it
        // down again.
        GUARD guard(inctor);
        call = ASTCONSTRUCTFROM(param, arg->left, arg->arg.mode, isconstructed);
    }
    if( !isconstructed ) return false;
    if( !call ) {  // the argument has gone with it
        arg->left = nullptr;
        return false;
    }

    SYMBOLREC *temp = SYMBADDTEMPVAR(DTYPEPLAIN(param->type), param->subtype);
    ASTTRACKTEMP(temp);
    arg->left     = ASTCREATECALLCTOR(ASTSETCTORINSTANCE(call, ASTCREATEVAR(temp)), ASTCREATEVAR(temp));
    // The mode that was written belonged to the original argument, not to the object that was made
    // from it.
    arg->arg.mode = PARAMMODE_UNSET;
    if( param->param.mode == PARAMMODE_BYVAL ) return ASTARGUDTBYVAL(param, arg);
    passaddress(param, arg);
    return true;
}

static bool ASTARGTOUDTPARAM(SYMBOLREC *param, ASTNODEREC *arg) {
    if( !DTYPEISUDT(arg->left->type) ) return ASTARGCONSTRUCT(param, arg) || reportmismatch();

    if( arg->left->subtype != param->subtype ) {
        // An object of a derived type can stand for its base without a constructor. For an
        // unrelated type the constructor is tried first, and the conversion after it.
        const bool isderived = SYMBBASEDISTANCE(arg->left->subtype, param->subtype) > 0;
        if( !isderived && ASTARGCONSTRUCT(param, arg) ) return true;
        ASTNODEREC *expr = ASTCREATECONV(param->type, param->subtype, arg->left);
        if( !expr ) return reportmismatch();
        arg->left = expr;
    }
    if( param->param.mode == PARAMMODE_BYVAL ) return ASTARGUDTBYVAL(param, arg);
    passudtbyref(param, arg);
    return true;
}

// ---- arrays

static bool dimsmatch(const SYMBOLREC *param, const SYMBOLREC *array) {
    // A negative count means that the number of dimensions is open: -1 goes with anything, 2 just
    // with 2 or an open one.
    const int wanted = param->param.dimensions, has = array->var.dimensions;
    return wanted == has || wanted < 0 || has < 0;
}

// The descriptor variable of an array field; `tree` fills it.
static SYMBOLREC *ASTNEWFIELDARRAYDESC(SYMBOLREC *field, ASTNODEREC *base, ASTNODEREC *&tree) {
    SYMBOLREC *desc = SYMBADDARRAYDESC(field);
    tree = ASTCREATELINK(ASTCREATEDECL(desc, false),
                         ASTTYPEINIEXPANDTOSYM(desc, ASTARRAYDESCINI(desc, field, base), false));
    return desc;
}

// Each module has a descriptor of its own for an EXTERN array with a fixed size. Code fills it wherever the array is
// passed: static data can't hold the address of an imported one, and would want those that only uncalled code names.
static ASTNODEREC *describeextern(SYMBOLREC *array) {
    SYMBOLREC *desc = array->var.desc;
    return ASTTYPEINIEXPANDTOSYM(desc, ASTARRAYDESCINI(desc, array, ASTVARMEMBER(array)), false);
}

static bool passvararray(SYMBOLREC *param, ASTNODEREC *arg) {
    SYMBOLREC *array = arg->left->sym;
    if( array->attrib & ATTR_PARAMBYDESC ) {  // it holds the descriptor's address
        if( !dimsmatch(param, array) ) return false;
        // The node is merely retyped as a pointer to the descriptor: the parameter's own value is
        // already the right address, and it is passed on.
        ASTSETNODETYPE(arg->left, DTYPEPTRTO(DT_STRUCT), array->var.desctype);
        return true;
    }
    // Without a descriptor there is nothing whose address could be passed.
    if( !array->var.desc || !dimsmatch(param, array) ) return false;
    ASTFREETREE(arg->left);
    arg->left = ASTADDROFSYM(array->var.desc);
    const bool isfixedextern = (array->attrib & (ATTR_EXTERN | ATTR_DYNAMIC)) == ATTR_EXTERN;
    if( isfixedextern ) arg->left = ASTCREATELINK(describeextern(array), arg->left, LINK_RIGHT);
    return true;
}

static bool passfieldarray(SYMBOLREC *param, ASTNODEREC *arg) {
    ASTNODEREC *expr  = arg->left;
    SYMBOLREC  *field = expr->sym;
    if( !dimsmatch(param, field) ) return false;
    if( field->attrib & ATTR_DYNAMIC ) {  // the field is the descriptor
        // Retyped before the address is taken, so that the result points to a descriptor and not
        // to an element.
        ASTSETNODETYPE(expr, DT_STRUCT, field->var.desctype);
        arg->left = ASTCREATEADDROF(expr);
        arg->arg.isplace = true;
        return true;
    }
    // A descriptor can be made up just for a field whose number of dimensions is known.
    if( field->var.dimensions <= 0 ) return false;
    ASTNODEREC *init;
    SYMBOLREC  *desc = ASTNEWFIELDARRAYDESC(field, expr, init);
    // The descriptor is filled when the argument is evaluated, before the call.
    arg->left = ASTCREATELINK(init, ASTADDROFSYM(desc), LINK_RIGHT);
    return true;
}

static bool passbydesc(const ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *arg) {
    // With BYVAL the caller supplies the descriptor's address, which is passed unchecked.
    if( arg->arg.mode == PARAMMODE_BYVAL ) return true;
    arg->left = ASTUNWRAPNIDXARRAY(arg->left);
    const ASTNODEREC *expr = arg->left;
    if( !expr->sym ) return false;
    // An ANY parameter takes arrays of all types, and runtime routines are not checked here
    // either. For others the elements must agree, since the procedure steps through the caller's
    // memory by its own idea of them.
    if( DTYPEPLAIN(param->type) != DT_ANY && !call->call.isrtl ) {
        if( !DTYPESAMEFORM(param->type, expr->type) ) return false;
        if( DTYPEISUDT(param->type) && DTYPEISUDT(expr->type) && param->subtype != expr->subtype )
            return reportmismatch();
        // Texts of a fixed length must have the same one: elements of 20 read as elements of 10
        // would start at the wrong places.
        if( param->param.textlength && param->param.textlength != expr->sym->length ) return false;
    }
    switch( expr->kind ) {
    case NODE_VAR:   return passvararray(param, arg);
    case NODE_FIELD: return passfieldarray(param, arg);
    default:         return false;
    }
}

// ---- ANY and "..."

static bool passvariadic(ASTNODEREC *call, ASTNODEREC *arg) {
    ASTNODEREC *expr = arg->left;
    const DTYPEROW &row = DTYPEROWOF(expr->type);
    // As C does it for "...": integers below 4 bytes are widened, and a SINGLE goes as a DOUBLE,
    // because the procedure can't know what was passed.
    constexpr int SMALLEST = 4;
    switch( row.cls ) {
    case DTCLASS_INTEGER:
        // Characters fall into the integer class by their type, but are passed as an address like
        // other texts.
        if( DTYPEISCHARS(expr->type) ) {
            ASTSTRARGTOPTR(call, arg, false);
        } else if( row.size < SMALLEST ) {
            // BOOLEAN is widened as signed, whatever its row says.
            const bool issigned = row.issigned || DTYPEPLAIN(expr->type) == DT_BOOLEAN;
            arg->left = ASTCREATECONV(issigned ? DT_LONG : DT_ULONG, nullptr, expr);
        }
        return true;
    case DTCLASS_FLOAT:
        if( DTYPEPLAIN(expr->type) == DT_SINGLE ) arg->left = ASTCREATECONV(DT_DOUBLE, nullptr, expr);
        return true;
    case DTCLASS_STRING:
        ASTSTRARGTOPTR(call, arg, false);
        return true;
    default:
        return reportmismatch();
    }
}

static void passany(ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *arg) {
    const NODEKIND kind = arg->left->kind;
    // BYVAL passes what was written as the address; a text turns into a pointer for this.
    // Otherwise the address of the argument is taken, but outside QB a constant or an OFFSET stays
    // as it is.
    if( arg->arg.mode == PARAMMODE_BYVAL ) ASTSTRARGTOPTR(call, arg, false);
    else if( DTYPEISUDT(arg->left->type) ) passudtbyref(param, arg);
    else if( COREOPTIONGET(OPT_LANG) == LANGID_QB || (kind != NODE_CONST && kind != NODE_OFFSET) )
        passbyref(param, arg);
}

// ---- arguments of a thread, which reads them when the statement's temporaries are gone

static bool ispartofmade(ASTNODEREC *place);

// True for a record that comes into being within the statement: a call's result, an initialiser or
// an undeclared temporary. It and ispartofmade call each other, to get from a member of a member
// to the outermost record.
static bool ismade(ASTNODEREC *record) {
    ASTNODEREC *value = ASTPEELALLCONV(ASTLINKVALUENODE(record));
    if( value->kind == NODE_IIF ) value = value->left;
    switch( value->kind ) {
    case NODE_CALL: case NODE_CALLCTOR: case NODE_TYPEINI: return true;
    case NODE_VAR:
        return value->sym->attrib & ATTR_TEMP && !(value->sym->stats & STAT_DECLARED) && DTYPEISUDT(value->sym->type);
    default:       return ispartofmade(value);
    }
}

// person(3).name, but not what a pointer there leads to
static bool ispartofmade(ASTNODEREC *place) {
    // A member lies in a made record if the record around it does. The other form is *(@record +
    // offset), where the walk below goes down the left side to the ADDROF; a pointer variable
    // found there instead ends it with false.
    if( place->kind == NODE_FIELD ) return ismade(place->left);
    const ASTNODEREC *address = place->kind == NODE_DEREF ? place->left : nullptr;
    while( address && (address->kind == NODE_CONV || address->kind == NODE_BOP) ) address = address->left;
    return address && address->kind == NODE_ADDROF && ismade(address->left);
}

// Anything else is passed as a value, or refused.
static bool isreadlater(const SYMBOLREC *param, const ASTNODEREC *expr) {
    const bool isbyref = param->param.mode == PARAMMODE_BYREF;
    // A text for a BYVAL STRING parameter is copied anyway; in the other cases the thread would
    // get an address into the caller's text.
    if( SYMBISSTRING(expr->type) ) return isbyref || DTYPEPLAIN(param->type) != DT_STRING;
    return isbyref && !ASTISBITFIELD(expr) && DTYPESAMEFORM(param->type, expr->type);
}

// A value of its own lasts as long as the thread.
static ASTNODEREC *copyforthread(const SYMBOLREC *param, ASTNODEREC *expr) {
    // Two conditions must meet: the thread would read through an address, and that address would
    // lie in something that ends with the statement. Ordinary variables are left as they are.
    if( !isreadlater(param, expr) || (expr->kind != NODE_TYPEINI && !ispartofmade(expr)) ) return expr;
    return SYMBISSTRING(expr->type) ? RTLCALLSTRCOPY(expr) : ASTCOPYTOTEMP(expr);
}

// ---- matching

// A text for a parameter that takes characters: its address, or the characters themselves.
static bool passtext(ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *arg) {
    const DTYPE wanted = DTYPEPLAIN(param->type);
    const bool  iswide = DTYPEPLAIN(arg->left->type) == DT_WSTRING;
    // The text is first converted to the width that the parameter wants, then to a pointer. The
    // conversion is a runtime call, whose result ASTSTRARGTOPTR handles by its kind.
    if( wanted == DT_ZSTRING || wanted == DT_ZSTRINGPTR ) {
        if( iswide ) arg->left = RTLCALLTOSTR(arg->left);
    } else if( wanted == DT_WSTRING || wanted == DT_WSTRINGPTR ) {
        if( !iswide ) arg->left = RTLCALLTOWSTR(arg->left);
    } else {
        return reportmismatch(param, arg);
    }
    if( !arg->left ) return false;
    ASTSTRARGTOPTR(call, arg, true);
    // A parameter of a character type wants the characters, so the pointer is followed again. The
    // types then agree in converttype, and passbyref can take the address.
    if( !DTYPEISPTR(wanted) ) arg->left = ASTCREATEDEREF(arg->left);
    return true;
}

// Most mismatches just warn. Refused is a pointer to a base type where the parameter wants one to
// a type derived from it, since the object may lack the derived part.
static void checkpointers(SYMBOLREC *param, const ASTNODEREC *expr, bool &isrefused) {
    const bool isptr = DTYPEISPTR(expr->type);
    if( !DTYPEISPTR(param->type) ) {
        if( isptr ) ERRWARNHERE(WARN_PASSING_POINTER_TO_SCALAR);
        return;
    }
    if( ASTCHECKPTRCOMPAT(param->type, param->subtype, param->param.mode, expr) ) return;
    if( !isptr ) {
        ERRWARNHERE(WARN_PASSING_SCALAR_AS_POINTER);
    } else if( DTYPEBASE(param->type) == DT_STRUCT && DTYPEBASE(expr->type) == DT_STRUCT &&
               SYMBBASEDISTANCE(param->subtype, expr->subtype) > 0 ) {
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        isrefused = true;
    } else {
        ERRWARNHERE(WARN_PASSING_DIFFERENT_POINTER_TYPES);
    }
}

// CALL f((x)): nobody else knows the variable, and what a procedure stores there is lost in any case.
static bool iscopiednumber(const ASTNODEREC *expr) {
    // Looks for the form that a saved value has: a LINK whose right side is a temporary variable.
    const ASTNODEREC *copy = expr->kind == NODE_LINK && expr->link.result == LINK_RIGHT ? expr->right : nullptr;
    return copy && copy->kind == NODE_VAR && (copy->sym->attrib & ATTR_TEMP) && !DTYPEISPTR(copy->type);
}

static bool converttype(SYMBOLREC *param, ASTNODEREC *arg) {
    ASTNODEREC *expr = arg->left;
    if( DTYPEPLAIN(param->type) == DTYPEPLAIN(expr->type) && param->subtype == expr->subtype ) return true;
    // The procedure would read and write the variable's memory in another form, so a place is
    // refused. A mere value can be converted, because passbyref then gives it memory of the right
    // type.
    if( param->param.mode == PARAMMODE_BYREF && !DTYPESAMEFORM(param->type, expr->type)
        && ASTDENOTESMEMORY(ASTPEELNOOPCONV(expr)) && !iscopiednumber(expr) )
        return reportmismatch();
    expr = ASTCREATECONV(param->type, param->subtype, expr);
    if( !expr ) {
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        return false;
    }
    arg->left = expr;
    return true;
}

// The BYREF parameter takes an address that the caller wrote as a value.
static bool isaddress(const ASTNODEREC *expr) {
    // An integer as wide as a pointer passes as an address, so one of 8 bytes does when
    // `pointersize` is 8, and one of 4 does not.
    const DTYPEROW &row = DTYPEROWOF(expr->type);
    return row.cls == DTCLASS_INTEGER && row.size == env.pointersize;
}

// The structure's own conversions: a constructor of the parameter's type decides alone, a CAST operator's
// result is matched further.
static bool convertudt(SYMBOLREC *param, ASTNODEREC *arg, bool &isdone) {
    ERRMSGNUM error = ERR_NONE;
    // CAST operators are left out of this search: it is to find a constructor that takes the
    // structure itself. `isdone` then tells the caller that the argument is finished, and the
    // result whether that went well.
    if( param->param.mode == PARAMMODE_BYVAL && DTYPEISUDT(param->type) && SYMBHASCTOR(param) &&
        SYMBLOOKUPCTOROVERLOAD(param->subtype, arg->left, arg->arg.mode, OVLOPT_NOCAST, error) ) {
        isdone = true;
        return ASTARGTOUDTPARAM(param, arg);
    }
    // True without a conversion: the structure is matched as it stands.
    if( incast ) return true;
    error = ERR_NONE;
    SYMBOLREC *cast = SYMBLOOKUPCASTOVERLOAD(param->type, param->subtype, arg->left, OVLOPT_NONE, error);
    if( !cast ) return true;
    GUARD guard(incast);
    arg->left = ASTCALLWITHARGS(cast, arg->left);
    return arg->left != nullptr;
}

// The definition that follows must fit all calls: different types never do.
static void notepassed(SYMBOLREC *param, DTYPE type) {
    DTYPE &passed = param->param.passed;
    // ANY is the final state here: once two calls have differed, no later one brings a type back.
    if( !DTYPEISNONE(passed) && !DTYPESAMEFORM(passed, type) ) passed = DT_ANY;
}

// The program's own procedures get the place itself, and may write there or keep its address.
static bool onlyreadstext(const ASTNODEREC *call, const SYMBOLREC *param) {
    // For a pointer parameter, CONST counts on what it points to, not on the pointer.
    const DTYPE text = DTYPEISPTR(param->type) ? DTYPEDROPPTR(param->type) : param->type;
    return call->call.isrtl && DTYPEISCONST(text) && SYMBISSTRING(text);
}

// Any value will do: PUT
static bool readsbytes(const SYMBOLREC *param) { return DTYPEPLAIN(param->type) == DT_ANY && DTYPEISCONST(param->type); }

static bool takesnarrow(const SYMBOLREC *param) {
    const DTYPE type = DTYPEPLAIN(param->type);
    return type == DT_STRING || type == DT_ZSTRING || type == DT_ZSTRINGPTR;
}

// Brings the argument to its final form in steps that depend on their order: the text is made
// ready, arrays and "..." leave early, structures are converted, then texts and pointers are
// checked and converted. The address is taken last. False means that the argument can't be passed.
static bool ASTMATCHARG(ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *arg) {
    notepassed(param, arg->left->type);
    // What the library makes of a text is as wide as that.
    if( call->call.isrtl && param == call->sym->proc.params.head && RTLISWIDE(arg->left) )
        call->wideness = arg->left->wideness;
    // Comes after the wideness was noted above, since narrowing may put another node in place of
    // the text.
    if( takesnarrow(param) ) arg->left = ASTNARROWTEXT(arg->left);
    // From here on a "+" of texts is a call. The tests for NODE_CALL further on rely on it, or
    // they would take the "+" for a place in memory.
    arg->left = ASTLOWERSTRCONCAT(arg->left);
    if( call->call.isforthread && arg->arg.mode == PARAMMODE_UNSET ) arg->left = copyforthread(param, arg->left);
    if( onlyreadstext(call, param) ) arg->left = ASTKEEPRETURNED(arg->left, arg->right);

    switch( param->param.mode ) {
    case PARAMMODE_BYDESC: return passbydesc(call, param, arg) || reportmismatch();
    case PARAMMODE_VARARG: return passvariadic(call, arg);
    case PARAMMODE_BYREF:
        // A bit field has no address of its own. It passes all the same where its value serves as
        // the address, or where the routine just reads some bytes.
        if( ASTISBITFIELD(arg->left) && arg->arg.mode != PARAMMODE_BYVAL && !readsbytes(param) )
            return reportmismatch();
        if( DTYPEPLAIN(param->type) == DT_ANY ) {
            passany(call, param, arg);
            return true;
        }
        if( arg->arg.mode == PARAMMODE_BYVAL ) return isaddress(arg->left) || reportmismatch();
        break;
    default:
        break;
    }

    if( DTYPEISUDT(arg->left->type) ) {
        bool isdone = false;
        // The argument may be the result of a CAST afterwards, so the tests that follow look at
        // its type anew.
        if( !convertudt(param, arg, isdone) ) return false;
        if( isdone ) return true;
    }

    switch( DTYPEPLAIN(param->type) ) {
    case DT_STRING: return ASTARGTOSTRINGPARAM(call, param, arg);
    case DT_STRUCT: return ASTARGTOUDTPARAM(param, arg);
    case DT_ZSTRING: case DT_WSTRING:
        if( !SYMBISSTRING(arg->left->type) ) return reportmismatch(param, arg);
        break;
    }
    if( SYMBISSTRING(arg->left->type) ) {
        if( !passtext(call, param, arg) ) return false;
    } else if( DTYPEISUDT(arg->left->type) ) {
        // A structure that no operator has converted can't become a number or a pointer.
        return reportmismatch();
    }

    const bool hasenum = DTYPEPLAIN(param->type) == DT_ENUM || DTYPEPLAIN(arg->left->type) == DT_ENUM;
    if( hasenum && DTYPEROWOF(param->type).cls != DTYPEROWOF(arg->left->type).cls )
        ERRWARNHERE(WARN_IMPLICIT_CONVERSION);

    bool isrefused = false;
    // Must come before the conversion, which makes the types agree and would leave nothing to
    // compare.
    checkpointers(param, arg->left, isrefused);
    if( isrefused || !converttype(param, arg) ) return false;
    // The address is taken at the very end, so that it is that of the converted value.
    if( param->param.mode == PARAMMODE_BYREF ) passbyref(param, arg);
    return true;
}

// ---- the list

static bool passesconst(const ASTNODEREC *call, SYMBOLREC *param, const ASTNODEREC *expr, DTYPE type) {
    // Tells whether CONST allows the argument, by its declared type and not yet by what matching
    // makes of it. An object that a method is called on has a message of its own.
    const bool isinstance = param->attrib & ATTR_INSTANCEPARAM;
    if( isinstance && (call->sym->pattrib & PATTR_NOTHISCONSTNESS) ) return true;
    int match;
    if( SYMBCHECKCONSTASSIGNTOPLEVEL(param->type, type, param->subtype, expr->subtype, param->param.mode, match) )
        return true;
    if( isinstance ) {
        ERRPOSTPARAM(call->sym, 0, {}, ERR_CONST_UDT_CANNOT_INVOKE_NON_CONST_METHOD);
        return false;
    }
    const ERRNOTE note([] { return std::string("this is CONST, and the parameter is not"); });
    // The argument is not counted yet, hence the 1.
    ERRPOSTPARAM(call->sym, call->call.args + 1, {}, ERR_INVALID_ASSIGNMENT_CONVERSION);
    return false;
}

// The order in which arguments are pushed: the last one first, but for PASCAL.
static void linkarg(ASTNODEREC *call, ASTNODEREC *arg) {
    // "f( a, b, c )" gives the list c, b, a, with `lastarg` staying at a; under PASCAL it is a, b,
    // c, with `lastarg` moving along to c.
    if( !call->right ) {
        call->right = call->call.lastarg = arg;
    } else if( call->sym->proc.conv == CALLCONV_PASCAL ) {
        call->call.lastarg->right = arg;
        call->call.lastarg = arg;
    } else {
        arg->right  = call->right;
        call->right = arg;
    }
}

// A copy, or null
static ASTNODEREC *ASTPARAMDEFAULT(SYMBOLREC *param) {
    ASTNODEREC *value = param->param.defval;
    if( !value ) return nullptr;
    // The parameter keeps its tree for later calls, so each call gets a copy that it may change
    // and free.
    return value->kind == NODE_TYPEINI ? ASTTYPEINIUNWRAPSINGLE(ASTTYPEINICLONE(value)) : ASTCOPYTREE(value);
}

// Adds one argument: finds its parameter, puts in the default for an omitted one, checks CONST,
// links it and matches it. Calls must come in the order of the source, as the parameter is found
// by counting. Null when the argument can't be passed.
ASTNODEREC *ASTADDCALLARG(ASTNODEREC *call, ASTNODEREC *expr, DTYPE type, PARAMMODE mode) {
    SYMBOLREC *proc   = call->sym;
    const int  number = call->call.args + 1;
    const int  params = proc->proc.paramcount;
    // Arguments beyond the declared ones all go with the last parameter, as "..." needs it.
    SYMBOLREC *param  = number <= params ? call->call.param : proc->proc.params.tail;
    if( !param ) return nullptr;
    if( !expr ) expr = ASTPARAMDEFAULT(param);
    if( !expr ) return nullptr;
    // A type that the caller gives replaces that of the expression for the CONST check alone.
    if( DTYPEISNONE(type) ) type = expr->type;
    if( !passesconst(call, param, expr, type) ) return nullptr;

    ASTNODEREC *arg = ASTALLOCNODE(NODE_ARG, DT_NONE);
    arg->sym  = param;
    arg->left = expr;
    arg->arg  = { mode, 0, false, isused(call, expr->type) };
    // Linked before it is matched, because the matching looks at the arguments to its right. After
    // a failure it is therefore still in the call's list.
    linkarg(call, arg);

    ERRPARAMCTXPUSH(proc, 0, number);
    const bool ismatch = ASTMATCHARG(call, param, arg);
    // Taken off before the result is looked at, so that the failing way out leaves no context
    // behind.
    ERRPARAMCTXPOP();
    if( !ismatch ) return nullptr;
    // Needs the final form of the argument, in which conversions may have added calls.
    keepearlier(call, arg);

    ++call->call.args;
    // Stops at the last parameter, which then also serves the arguments that go beyond it.
    if( call->call.args < params ) call->call.param = call->call.param->next;
    return arg;
}

bool ASTREPLACEFIRSTARG(ASTNODEREC *call, ASTNODEREC *expr, PARAMMODE mode) {
    // The first argument of the source is at the head of the list under PASCAL, and at its end
    // otherwise.
    ASTNODEREC *arg = call->sym->proc.conv == CALLCONV_PASCAL ? call->right : call->call.lastarg;
    ASTFREETREE(arg->left);
    arg->left = expr;
    // The record is written anew, as the earlier matching may have changed its mode and length.
    // The count of arguments stays the same, and the new expression goes through the whole
    // matching.
    arg->arg  = { mode, 0, false, isused(call, expr->type) };
    return ASTMATCHARG(call, call->sym->proc.params.head, arg);
}
