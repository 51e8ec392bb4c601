// The arguments of every call, and calls as statements.
//
// A call that cannot be built comes back with zeros in place of its arguments: the module has failed,
// but what stands around the call is still checked.

#include "parser/expressions/call.h"

#include <algorithm>

#include "ast/arg.h"
#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/expressions/expr.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "symbols/access.h"
#include "symbols/overload.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/text.h"

// Builds call nodes from arguments that are queued beforehand or still stand in the source. A
// statement enters through CCALLSTATEMENT, which queues the instance and a property's index, then
// hands over to CCALLWITHARGS. With one candidate, each argument is parsed against its parameter
// and added to the call at once. With several, the arguments are first collected as list nodes,
// and the call is created after an overload has been chosen. The nodes come from the pool
// parser.args, so HARGPOOLSETUP must run before the first call is parsed, and failed calls end in
// failcall, which returns the nodes.
void HARGPOOLSETUP() { LISTSETUP(parser.args, 128); }
void HARGPOOLEND() { LISTTEARDOWN(parser.args); }

static int recoverytoken(unsigned options) { return options & CALLOPT_PARENS ? int(')') : int(TK_NONE); }

static void addarg(CALLARGLIST &args, ASTNODEREC *expr, PARAMMODE mode = PARAMMODE_UNSET, bool prepend = false) {
    CALLARG *arg = SYMBARGLISTADD(parser.args, args, prepend);
    arg->expr = expr;
    arg->mode = mode;
}

// The list must not be empty. The node goes back to the pool, so mode and expression are read
// first, and the tree then belongs to the caller.
static ASTNODEREC *takefirstarg(CALLARGLIST &args, PARAMMODE &mode) {
    CALLARG *arg = args.head;
    ASTNODEREC *expr = arg->expr;
    mode = arg->mode;
    args.head = arg->next;
    if( !args.head ) args.tail = nullptr;
    args.count--;
    LISTDROPNODE(parser.args, arg);
    return expr;
}

// Whoever calls this returns its result at once, since both the partly built call and the rest of
// the list are gone afterwards.
static ASTNODEREC *failcall(SYMBOLREC *proc, CALLARGLIST &args, ASTNODEREC *call = nullptr) {
    ASTFREETREE(call);
    SYMBARGLISTFREE(parser.args, args);
    return ASTCALLWITHZEROARGS(proc);
}

// ---- one argument

static bool acceptbyval(PARAMMODE &mode) {
    // Without BYVAL, mode keeps what the caller put there.
    if( !LEXACCEPTTOKEN(KW_BYVAL, LEXOPT_NOSUFFIX) ) return false;
    mode = PARAMMODE_BYVAL;
    return true;
}

// f (BYVAL x): the parenthesis belongs to the first argument's expression, which stops at BYVAL.
static ASTNODEREC *parseargexpr(int number, PARAMMODE &mode, bool &equalseen, unsigned options) {
    ASTNODEREC *expr = CEXPRARGUMENT(equalseen);
    // Only the first argument can have taken the call's parenthesis, so the second try is limited
    // to number 0. It is also left out when BYVAL was already read or when the caller handles the
    // parentheses itself.
    if( !expr && !(options & CALLOPT_PARENS) && number == 0 && mode == PARAMMODE_UNSET && acceptbyval(mode) )
        expr = CEXPRARGUMENT(equalseen);
    return expr;
}

// False: a variadic parameter got no more arguments.
static bool parseparamarg(SYMBOLREC *param, int number, ASTNODEREC *&expr, PARAMMODE &mode,
                          bool &equalseen, unsigned options) {
    mode = PARAMMODE_UNSET;
    acceptbyval(mode);

    {
        // The parameter's type guides the parsing, for example in choosing an overload behind "@".
        // The block ends that influence before the checks below.
        WANTEDTYPE wanted(DTYPEISNONE(param->type) ? DT_NONE : DTYPEPLAIN(param->type), param->subtype);
        expr = parseargexpr(number, mode, equalseen, options);
    }
    // From the second argument on, a "(" belongs to the argument's own expression and can no
    // longer open the call's list.
    parser.exprflags &= ~unsigned(EXPR_CALLARGS);

    PARAMMODE wanted = param->param.mode;
    // "a()" passes the array by descriptor. The empty parentheses are taken only if the parameter
    // wants a descriptor, and a BYVAL before them is an error.
    if( expr && wanted == PARAMMODE_BYDESC && HACCEPTEMPTYPARENS() ) {
        if( mode != PARAMMODE_UNSET ) ERRPOSTTOKEN(ERR_PARAMETER_TYPE_MISMATCH);
        mode = PARAMMODE_BYDESC;
    }
    // An omitted argument whose parameter has a default passes through with expr null. Without a
    // default, a variadic parameter ends the list, and other parameters get a zero of their own
    // type after the error.
    if( !expr && !param->param.defval ) {
        if( wanted == PARAMMODE_VARARG ) return false;
        ERRPOSTTOKEN(ERR_ARGUMENT_COUNT_MISMATCH);
        expr = ASTCREATEZEROVALUE(param->type, param->subtype);
    }
    if( mode != PARAMMODE_UNSET && mode != wanted && mode != PARAMMODE_BYVAL && wanted != PARAMMODE_VARARG ) {
        ERRPOSTTOKEN(ERR_PARAMETER_TYPE_MISMATCH);
        mode = wanted;
    }
    return true;
}

PARAMMODE HARRAYARGPARENS(ASTNODEREC *expr) {
    // The test for an array comes first, because HACCEPTEMPTYPARENS takes tokens from the source.
    return expr->sym && SYMBISARRAY(expr->sym) && HACCEPTEMPTYPARENS() ? PARAMMODE_BYDESC : PARAMMODE_UNSET;
}

// Before the overload is chosen, no parameter says what is wanted.
static void parseoverloadarg(int number, CALLARG *arg, bool &equalseen, unsigned options) {
    arg->mode = PARAMMODE_UNSET;
    acceptbyval(arg->mode);
    {
        // Hides a type wanted by the surrounding expression, which says nothing about this
        // argument.
        WANTEDTYPE none(DT_NONE, nullptr);
        arg->expr = parseargexpr(number, arg->mode, equalseen, options);
    }
    // With no parameter to ask, "()" behind an expression is read as a descriptor here, and the
    // choice of the overload has to cope with that mode.
    if( !arg->expr || !HACCEPTEMPTYPARENS() ) return;
    if( arg->mode != PARAMMODE_UNSET ) ERRPOSTTOKEN(ERR_PARAMETER_TYPE_MISMATCH);
    arg->mode = PARAMMODE_BYDESC;
}

// f(x) = 1 may have been meant as an assignment to what f returns.
static void warnequality(int count, bool equalseen, const SYMBOLREC *proc) {
    // With two or more arguments the text cannot have been such an assignment. One overload that
    // returns by reference is enough for the warning, and it is given once.
    if( count != 1 || !equalseen ) return;
    for( ; proc; proc = proc->proc.nextoverload ) {
        if( !(proc->pattrib & PATTR_RETURNBYREF) ) continue;
        ERRWARNLINE(WARN_EQUAL_PARSED_AS_EQUALITY, {}, LEXLINE());
        return;
    }
}

// ---- the instance of a method

void HADDINSTANCEARG(SYMBOLREC *method, ASTNODEREC *instance, CALLARGLIST &args, unsigned &options) {
    if( !instance ) return;
    SYMBOLREC *udt = SYMBNAMESPACEOF(method);
    // An instance of another type, such as a derived one, is converted to the type that declares
    // the method and keeps its CONST bits. If no conversion can be made, the instance is passed on
    // unchanged.
    if( instance->subtype != udt && (method->pattrib & PATTR_METHOD) ) {
        if( ASTNODEREC *conv = ASTCREATECONV(DT_STRUCT | (instance->type & DT_CONSTMASK), udt, instance) )
            instance = conv;
    }
    addarg(args, instance, instance->kind == NODE_CONST ? PARAMMODE_BYVAL : PARAMMODE_UNSET);
    // Tells the later steps that the head of the list is the instance and not an argument from the
    // source.
    options |= CALLOPT_HASINSTANCE;
}

static ASTNODEREC *thisinstance() {
    // THIS is the first parameter of the procedure being compiled, so that procedure must be a
    // method. settleinstance checks this before it calls here.
    return ASTVARMEMBER(env.place.proc->proc.params.head->param.var);
}

// A static member does without the instance; a method called by its name alone gets the caller's own.
static bool settleinstance(SYMBOLREC *parent, SYMBOLREC *proc, CALLARGLIST &args, unsigned options) {
    // Afterwards the list starts with an instance exactly when proc is a method. virtualtarget and
    // the counting in calloverloaded depend on that.
    if( !(proc->pattrib & PATTR_METHOD) ) {
        PARAMMODE mode;
        // The tree is freed unused, so the instance's expression is not evaluated for a static
        // member.
        if( options & CALLOPT_HASINSTANCE ) ASTFREETREE(takefirstarg(args, mode));
        return true;
    }
    if( options & CALLOPT_HASINSTANCE ) return true;
    // A qualified name or a place outside a method offers no THIS that could be passed.
    if( parent || !env.place.proc || !(env.place.proc->pattrib & PATTR_METHOD) ) {
        HPASSOVERMISUSE(SYMBNAMESPACEOF(proc));
        ERRPOSTTOKEN(ERR_MEMBER_IS_NOT_STATIC, true);
        return false;
    }
    // Put in front, because the arguments of an overloaded call are already in the list by now.
    addarg(args, thisinstance(), PARAMMODE_UNSET, true);
    return true;
}

// The entry of the instance's virtual table; the instance is evaluated once.
static ASTNODEREC *virtualtarget(SYMBOLREC *proc, CALLARGLIST &args, unsigned options) {
    // Null means that the call does not go through the table. The instance is read from the head
    // of the list, so settleinstance must have succeeded before.
    if( !(proc->pattrib & PATTR_METHOD) ) return nullptr;
    if( !(options & CALLOPT_NOVIRTUAL) ) return ASTVTABLESLOTPTR(proc, args.head->expr);
    if( proc->pattrib & PATTR_ABSTRACT ) ERRPOSTTOKEN(ERR_NON_VIRTUAL_CALL_TO_ABSTRACT_METHOD);
    return nullptr;
}

static bool checkaccess(SYMBOLREC *proc) {
    if( SYMBCHECKACCESS(proc) ) return true;
    ERRPOSTLINE(proc->pattrib & PATTR_CONSTRUCTOR ? ERR_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS : ERR_ILLEGAL_MEMBER_ACCESS,
                SYMBPROCDISPLAYNAME(proc));
    return false;
}

// T(x), x a T that no constructor takes
static bool iscopied(const SYMBOLREC *ctors, const ASTNODEREC *expr, PARAMMODE mode, unsigned options) {
    // An array passed by descriptor is no object to copy. One constructor in the set that takes
    // the object is enough to rule the copy out.
    if( !(options & CALLOPT_MAYCOPY) || !expr || mode == PARAMMODE_BYDESC ) return false;
    if( !SYMBISOBJECTOF(expr->type, expr->subtype, SYMBNAMESPACEOF(ctors)) ) return false;
    for( ; ctors; ctors = ctors->proc.nextoverload )
        if( SYMBCTORTAKESOBJECT(ctors, expr->subtype) ) return false;
    return true;
}

// ---- calls

static void postcount(SYMBOLREC *proc, unsigned options) {
    // The note has to be in scope when the error is posted below. Its text depends on whether the
    // arguments were to come from the source or were declared complete by CALLOPT_ARGSREADY.
    const ERRNOTE note([proc, options] {
        if( proc->pattrib & PATTR_CONSTRUCTOR ) return HCONSTRUCTORNOTE(SYMBNAMESPACEOF(proc));
        const std::string pointer = options & CALLOPT_ARGSREADY ? HPOINTERNOTE(proc) : std::string();
        if( !pointer.empty() ) return pointer;
        // "fact = fact * i"
        if( proc == env.place.proc && options & CALLOPT_ARGSREADY )
            return std::string(proc->name) + " calls itself here, its result cannot be read";
        return proc->stats & STAT_RTL ? std::string() : HOVERLOADNOTE(proc, proc);
    });
    ERRPOSTTOKEN(ERR_ARGUMENT_COUNT_MISMATCH);
}

// For an overload set, behind those that are there already. Returns how many there are; an empty last one counts none.
static int readoverloadargs(SYMBOLREC *head, CALLARGLIST &args, int count, unsigned options) {
    // Lets T(x) read its x even if no constructor has a parameter: maxparams is 0, copied is 1, so
    // most is 1.
    const int copied = options & CALLOPT_MAYCOPY ? 1 : 0;
    const int first = count, most = std::max(head->proc.maxparams, copied);
    bool equalseen = false;
    while( count < most ) {
        CALLARG *arg = SYMBARGLISTADD(parser.args, args);
        // Counts from the first argument read here, not from those queued before, since number 0
        // marks the one that may have taken the "(".
        parseoverloadarg(count - first, arg, equalseen, options);
        const bool more = LEXTOKENID() == ',';
        // An omitted argument counts if a comma follows: "1, , 3" gives 3, while "1," gives 1. The
        // empty last node stays in the list uncounted, so the list can be longer than the count.
        if( more || arg->expr ) count++;
        if( !more ) break;
        LEXADVANCE();
        // A comma behind the last possible argument is one too many. With most at 2, "a, b, c" is
        // reported after the second comma and the rest is skipped.
        if( count < most ) continue;
        postcount(head, options);
        HSKIPTOTOKEN(recoverytoken(options));
    }
    warnequality(count, equalseen, head);
    return count;
}

// Finds the procedure that the arguments fit, and calls it.
static ASTNODEREC *calloverloaded(SYMBOLREC *parent, SYMBOLREC *head, CALLARGLIST &args, unsigned options) {
    const bool hasinstance = options & CALLOPT_HASINSTANCE;
    // The instance is left out of the count, and below also out of the arguments that are matched.
    int count = args.count - hasinstance;
    if( !(options & CALLOPT_ARGSREADY) ) count = readoverloadargs(head, args, count, options);

    ERRMSGNUM error = ERR_NONE;
    CALLARG *first = hasinstance && args.head ? args.head->next : args.head;
    SYMBOLREC *proc = SYMBRESOLVEOVERLOAD(head, count, first,
                                          (options & CALLOPT_PROPGET) ? OVLOPT_PROPGET : OVLOPT_NONE, error);
    // The copy is the last resort: no constructor was chosen, and the search itself reported no
    // error.
    if( !proc && !error && count == 1 && iscopied(head, first->expr, first->mode, options) ) {
        ASTNODEREC *object = first->expr;
        ASTFREETREE(args.head->expr);
        SYMBARGLISTFREE(parser.args, args);
        return object;
    }
    if( !proc ) {
        ERRPOSTPARAM(head, 0, {}, error ? error : ERR_NO_MATCHING_OVERLOADED_FUNCTION);
        return failcall(head, args);
    }
    // Access and the need for an instance are judged on the chosen overload, as the members of a
    // set may differ in both.
    if( !checkaccess(proc) || !settleinstance(parent, proc, args, options) ) return failcall(proc, args);

    ASTNODEREC *call = ASTCREATECALL(proc, virtualtarget(proc, args, options));
    call->call.isforthread = options & CALLOPT_FORTHREAD;
    SYMBOLREC *param = proc->proc.params.head;
    // A method has its instance at the head, so "o.f(1, 2)" moves 3 arguments. An uncounted empty
    // node remains behind and is released with the list below.
    for( int left = count + ((proc->pattrib & PATTR_METHOD) != 0); left > 0 && args.head; left-- ) {
        PARAMMODE mode;
        ASTNODEREC *expr = takefirstarg(args, mode);
        if( !ASTADDCALLARG(call, expr, DT_NONE, mode) ) {
            ERRPOSTTOKEN(ERR_PARAMETER_TYPE_MISMATCH);
            return failcall(proc, args, call);
        }
        // A variadic parameter is not passed over, so it stands for all further arguments.
        if( param && param->param.mode != PARAMMODE_VARARG ) param = param->next;
    }
    SYMBARGLISTFREE(parser.args, args);
    // Parameters that got no argument are added without an expression. A variadic one may stay
    // empty.
    for( ; param && param->param.mode != PARAMMODE_VARARG; param = param->next ) ASTADDCALLARG(call);
    return call;
}

// Adds the arguments that the source still holds. Returns the call, or the object that is copied in its place;
// null when the call has failed.
static ASTNODEREC *parserest(SYMBOLREC *proc, ASTNODEREC *call, SYMBOLREC *param, int left, unsigned options) {
    // param is the first parameter still unfilled and left, above 0, the number from there on. On
    // null the call still belongs to the caller, while for a copied object it has been freed here.
    int count = 0;
    bool equalseen = false;
    while( !(options & CALLOPT_ARGSREADY) ) {
        // Reached again after a comma. With left at 1, "a, b" stops here with count 1, and the
        // call is kept with the arguments it has.
        if( count >= left && !SYMBPROCISVARIADIC(proc) ) {
            postcount(proc, options);
            HSKIPTOTOKEN(recoverytoken(options));
            break;
        }
        ASTNODEREC *expr;
        PARAMMODE mode;
        if( !parseparamarg(param, count, expr, mode, equalseen, options) ) break;
        // Must come before the argument is added, where an object that no constructor takes would
        // fail. A comma behind it means that it is not the only argument.
        if( count == 0 && LEXTOKENID() != ',' && iscopied(proc, expr, mode, options) ) {
            ASTFREETREE(call);
            return expr;
        }
        if( !ASTADDCALLARG(call, expr, DT_NONE, mode) ) {
            HSKIPTOTOKEN(recoverytoken(options));
            return nullptr;
        }
        count++;
        // The last parameter stays current, so a variadic one takes every argument that follows.
        if( param->next ) param = param->next;
        if( !HACCEPTCOMMA() ) break;
    }
    warnequality(count, equalseen, proc);

    // Fills the parameters that the source left out. With CALLOPT_ARGSREADY nothing was read, so
    // every open parameter needs a default, up to a variadic one.
    for( ; count < left && param->param.mode != PARAMMODE_VARARG; count++, param = param->next ) {
        if( !param->param.defval ) {
            postcount(proc, options);
            return nullptr;
        }
        if( !ASTADDCALLARG(call) ) return nullptr;
        if( !param->next ) break;
    }
    return call;
}

ASTNODEREC *CCALLWITHARGS(SYMBOLREC *parent, SYMBOLREC *proc, ASTNODEREC *procptr,
                          CALLARGLIST &args, unsigned options) {
    HPASSOVERMISUSE(proc);
    const bool isoverloaded = (proc->pattrib & PATTR_OVERLOADED) && proc->proc.nextoverload;
    // Without parameters, left would be 0 below and the object in T(x) would not be read. The path
    // for overloads makes room for it.
    const bool onlycopies   = (options & CALLOPT_MAYCOPY) && proc->proc.maxparams == 0;  // if it gets an argument
    if( isoverloaded || onlycopies ) return calloverloaded(parent, proc, args, options);
    if( !checkaccess(proc) || !settleinstance(parent, proc, args, options) ) return failcall(proc, args);

    ASTNODEREC *target = virtualtarget(proc, args, options);
    // An entry of the virtual table takes precedence over a pointer given by the caller.
    ASTNODEREC *call = ASTCREATECALL(proc, target ? target : procptr);
    call->call.isforthread = options & CALLOPT_FORTHREAD;
    SYMBOLREC *param = proc->proc.params.head;
    int left = proc->proc.paramcount;
    // Queued arguments come before those in the source. For a method with THIS and two parameters,
    // left falls from 3 to 2 once the instance is added.
    while( args.head ) {
        PARAMMODE mode;
        ASTNODEREC *expr = takefirstarg(args, mode);
        if( !ASTADDCALLARG(call, expr, DT_NONE, mode) ) return failcall(proc, args, call);
        if( param && param->next ) param = param->next;
        left--;
    }

    if( left > 0 ) {
        ASTNODEREC *value = parserest(proc, call, param, left, options);
        return value ? value : failcall(proc, args, call);
    }
    // A call that takes no more arguments may still be written with "()". With CALLOPT_PARENS the
    // parentheses are the caller's to close.
    if( !(options & CALLOPT_PARENS) && LEXACCEPTTOKEN('(') ) HEXPECTRPAREN();
    return call;
}

// ---- calls as statements

bool HCHECKPROPERTY(const SYMBOLREC *proc, bool isset, bool isindexed) {
    constexpr ERRMSGNUM missing[2][2] = {
        { ERR_PROPERTY_HAS_NO_GET, ERR_PROPERTY_HAS_NO_INDEXED_GET },
        { ERR_PROPERTY_HAS_NO_SET, ERR_PROPERTY_HAS_NO_INDEXED_SET },
    };
    const int params = 1 + isset + isindexed;  // THIS, the value and the index
    for( const SYMBOLREC *form = proc; form; form = form->proc.nextoverload ) {
        // A form that sets is recognised by having no result. "o.p(i) = x" needs such a form with
        // 3 parameters, and reading "o.p" one with a result and 1.
        const bool setsvalue = DTYPEPLAIN(form->type) == DT_ANY;
        if( setsvalue == isset && form->proc.paramcount == params ) return true;
    }
    ERRPOSTTOKEN(missing[isset][isindexed], true);
    return false;
}

// "o.p += 1": only what a GET returns by reference can be changed in its place.
static bool refuseselfassignment(const SYMBOLREC *proc) {
    if( !HATSELFASSIGNMENT() ) return false;
    // One form that returns by reference is enough to let the statement pass.
    for( const SYMBOLREC *form = proc; form; form = form->proc.nextoverload )
        if( form->pattrib & PATTR_RETURNBYREF ) return false;
    const ERRNOTE note([] { return std::string("a PROPERTY takes only ="); });
    ERRPOSTTOKEN(ERR_EXPECTED_EQUAL);
    return true;
}

// o.p(i) = x or o.p = x: the value is the last argument. False after an error.
static bool openproperty(SYMBOLREC *proc, CALLARGLIST &args, unsigned &options, bool &isset) {
    bool indexed = LEXACCEPTTOKEN('(');
    if( indexed ) {
        // The index is queued behind the instance. For an assignment the value is left in the
        // source, so that CCALLWITHARGS reads it as the last argument.
        addarg(args, HREQUIREEXPR());
        HEXPECTRPAREN();
    }

    isset = HISASSIGNMARK(LEXTOKENID());
    if( refuseselfassignment(proc) ) return false;
    if( !HCHECKPROPERTY(proc, isset, indexed) ) return false;
    if( isset ) LEXADVANCE();
    else options |= CALLOPT_PROPGET | CALLOPT_ARGSREADY;
    return true;
}

// f (a, b): the first argument's expression took the "(" and left its ")" here.
static void closeparens(bool required) {
    // openparens counts each "(" that an argument's expression took without its ")". If the first
    // ")" is missing, the others are not searched for, so one mistake gives one error.
    if( required || parser.openparens > 0 ) {
        parser.openparens--;
        const bool isclosed = LEXTOKENID() == ')';
        HEXPECTRPAREN();
        for( ; isclosed && parser.openparens > 0; parser.openparens-- ) HSKIPTOTOKEN(')', true);
    }
    parser.openparens = 0;
}

ASTNODEREC *CCALLSTATEMENT(SYMBOLREC *parent, SYMBOLREC *proc, ASTNODEREC *procptr, ASTNODEREC *instance,
                           bool needsparens, unsigned options) {
    CALLARGLIST args{};
    HADDINSTANCEARG(proc, instance, args, options);

    bool isset = false, isproperty = proc->pattrib & PATTR_PROPERTY;
    if( isproperty ) {
        if( !openproperty(proc, args, options, isset) ) {
            SYMBARGLISTFREE(parser.args, args);
            HSKIPSTMT();
            return nullptr;
        }
        needsparens = false;
    } else {
        // A call through a pointer needs its parentheses even without parameters, whereas a
        // procedure without parameters can do without them.
        if( procptr ) needsparens = true;
        else if( needsparens && proc->proc.paramcount == 0 ) needsparens = false;
    }
    if( needsparens ) HEXPECTLPAREN();

    // The count starts afresh before the arguments are parsed, because CPARENEXPR adds to it and
    // closeparens settles it.
    parser.openparens = 0;
    // Once the call's own "(" is taken, or a property's value follows, the next "(" is part of an
    // expression. Otherwise "f (a, b)" and "f (a), b" look alike at first, and the flag leaves the
    // decision to CPARENEXPR.
    if( needsparens || isset ) parser.exprflags &= ~unsigned(EXPR_CALLARGS);
    else parser.exprflags |= EXPR_CALLARGS;
    ASTNODEREC *expr = CCALLWITHARGS(parent, proc, procptr, args, options);
    closeparens(needsparens);
    parser.exprflags &= ~unsigned(EXPR_CALLARGS);

    // Setting a property leaves no result to go on with. Other results may be followed by member
    // access or indexing, as in "f(x)->y = 1".
    if( !isset ) expr = CPOSTFIXCHAIN(ASTWRAPBYREFRESULT(expr));
    return !expr || HCALLASSTMT(expr) ? nullptr : expr;
}
