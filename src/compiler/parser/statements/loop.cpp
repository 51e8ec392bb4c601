// DO, WHILE and FOR loops.
//
// A FOR loop tests at its end: it first jumps to the test, and the test jumps back to the body. Limits
// and steps that are constant stay constants, all others are read once, into temporaries.

#include "parser/statements/loop.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/index.h"
#include "ast/init.h"
#include "ast/proc.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "core/habits.h"
#include "lexer/lex.h"
#include "parser/declarations/init.h"
#include "parser/declarations/var.h"
#include "parser/expressions/variable.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "symbols/access.h"
#include "symbols/label.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/text.h"
#include "symbols/type.h"
#include "symbols/var.h"

// ---- DO and WHILE

static bool isconditionword(int token) { return token == KW_WHILE || token == KW_UNTIL; }

// Where the condition fails, the loop has ended.
static void leaveif(bool value, SYMBOLREC *exit) {
    // The object stays alive until the function returns, so it spans both the parsing of the
    // condition and the building of its jump.
    const RESUMESBEHIND loop(exit);
    HJUMPIF(HREQUIREEXPR(), value, exit);
}

// Places the start label before any condition, so that each round tests again. The labels go into
// the block record, from which CLOOPSTMT builds the jumps back. The exit label is created here but
// placed only there.
void CDOSTMT() {
    LEXADVANCE();
    LOOPSTART loop = ASTBEGINLOOP();
    // With a condition at the top, continuing the loop means going back to the start, so both
    // labels are one.
    SYMBOLREC *start = SYMBNEWLABEL({}, SYMBOPT_DECLARE), *exit = SYMBNEWLABEL(), *cont = start;
    HPLACELABEL(start);
    TOKENID word = LEXTOKENID();
    bool attop = isconditionword(word);
    if( attop ) {
        LEXADVANCE();
        // The value passed is the one that ends the loop: true for UNTIL, false for WHILE.
        leaveif(word == KW_UNTIL, exit);
    } else {
        // Without a condition at the top there may be one at the bottom. Continuing must reach
        // that one, so it gets a label that CLOOPSTMT places in front of the test.
        cont = SYMBNEWLABEL();
    }
    HSKIPFAULTYREST();
    COMPSTMTREC *record = HBLOCKPUSH(KW_DO, STMT_CODE);
    DOBLOCK &block = record->doblock;
    // Opened behind the condition, so that the scope holds the body alone.
    block.scope      = HOPENSCOPE();
    block.start      = loop;
    block.attop      = attop;
    block.startlabel = start;
    block.contlabel  = cont;
    block.exitlabel  = exit;
}

// Closes the innermost DO: body scope first, then the continue label, the jump back and the exit
// label. A condition at this end is therefore parsed outside the body's scope.
void CLOOPSTMT() {
    COMPSTMTREC *record = HBLOCKTOP(KW_DO);
    if( !record ) return HSKIPTOTOKEN(TK_EOL);
    DOBLOCK &block = record->doblock;
    LEXADVANCE();
    TOKENID word = LEXTOKENID();
    if( isconditionword(word) && block.attop ) {
        HREFUSESTMT(ERR_SYNTAX_ERROR);
        // A loop has its condition at one end only. After the report the word is dropped, so that
        // the loop is still closed with a plain jump back and its block is popped.
        word = TK_NONE;
    }

    HCLOSESCOPE(block.scope);
    // If the two labels are the same, CDOSTMT has already placed it, and a label can have only one
    // place.
    if( block.contlabel != block.startlabel ) HPLACELABEL(block.contlabel);
    if( isconditionword(word) ) {
        LEXADVANCE();
        // The sense is the reverse of that at the top, as this jump goes on with the loop: WHILE
        // jumps back on true, UNTIL on false.
        HJUMPIF(HREQUIREEXPR(), word == KW_WHILE, block.startlabel);
    } else {
        HJUMPTO(block.startlabel);
    }
    ASTENDLOOP(block.start);
    HPLACELABEL(block.exitlabel);
    HBLOCKPOP(record);
}

// Works like DO WHILE: the condition stands behind the start label and jumps to the exit when
// false. No continue label is needed, since the start label leads to the test.
void CWHILESTMT() {
    LEXADVANCE();
    LOOPSTART loop = ASTBEGINLOOP();
    SYMBOLREC *start = SYMBNEWLABEL({}, SYMBOPT_DECLARE), *exit = SYMBNEWLABEL();
    HPLACELABEL(start);
    leaveif(false, exit);
    HSKIPFAULTYREST();
    WHILEBLOCK &block = HBLOCKPUSH(KW_WHILE, STMT_CODE)->whileblock;
    block.scope      = HOPENSCOPE();
    block.start      = loop;
    block.startlabel = start;
    block.exitlabel  = exit;
}

void CWENDSTMT() {
    COMPSTMTREC *record = HBLOCKTOP(KW_WHILE);
    if( !record ) return HSKIPTOTOKEN(TK_EOL);
    LEXADVANCE();
    HCLOSESCOPE(record->whileblock.scope);
    // The jump back is unconditional because the test is at the start. The exit label must come
    // behind it, or a failed condition would land on the jump and loop again.
    HJUMPTO(record->whileblock.startlabel);
    ASTENDLOOP(record->whileblock.start);
    HPLACELABEL(record->whileblock.exitlabel);
    HBLOCKPOP(record);
}

// ---- FOR: values

namespace {
// What is known of a FOR while its head is parsed.
struct FORHEAD {
    // Refers to the pushed block record itself, so what the head finds is still there when NEXT
    // ends the loop.
    FORBLOCK  &block;
    DTYPE      type;        // the counter's, without constness
    DTYPE      limittype;   // the same, but pointers to constants stay such
    SYMBOLREC *subtype;
    bool       isudt = false, hasctor = false, isdeclared = false;
    // Reaches 3 only for counters that are no objects. A missing STEP counts too, as it is the
    // constant 1. CFORSTMT then settles the first test while compiling.
    int        constants = 0;  // of start, end and step

    // Objects with a constructor take their values through an initialiser, not through an
    // expression that is assigned.
    bool initialises() const { return isudt && hasctor; }
};
}

// A counter can be a parameter that the caller sees.
static ASTNODEREC *varnode(SYMBOLREC *var) {
    return var->attrib & ATTR_PARAMBYREF ? ASTDEREFPTRVAR(var) : ASTCREATEVAR(var);
}

// A value with a symbol lives in that variable; one without is the constant in its cell. Each call
// builds a new node, so a value can be used in several trees.
static ASTNODEREC *valuenode(const FORVALUE &value) {
    return value.sym ? varnode(value.sym) : ASTCREATECONSTFROMCELL(value.value, value.type);
}

static void postoperator(std::string_view name, DTYPE wanted = DT_NONE, DTYPE present = DT_NONE) {
    const ERRNOTE note([=] { return ERRVALUENOTE(wanted, present); });
    ERRPOSTLINE(ERR_MISSING_OVERLOADED_OPERATOR, {}, ERRLINE_CURRENT, ERRFORM_BLANK, name);
}

// Reads a value once, before the loop, into a new block variable. The symbol is returned even if
// the assignment fails, so that the rest of the loop can still be built after the report.
static SYMBOLREC *tempfromexpr(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr) {
    SYMBOLREC  *temp = HNEWBLOCKVAR(type, subtype);
    ASTNODEREC *decl = HDECLBLOCKVAR(temp);
    // Noted before the expression is handed to the assignment, because the error message needs the
    // type it had.
    const DTYPE present = expr->type;
    ASTNODEREC *assign = ASTCREATEASSIGN(ASTCREATEVAR(temp), expr);
    if( !assign ) {
        if( DTYPEISUDT(type) ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        else postoperator("let", type, present);
    }
    // The order is fixed: the variable is declared, then assigned, and its life begins only once
    // it has a value.
    ASTAPPENDSTMT(ASTCREATELINK(ASTCREATELINK(decl, assign), ASTBEGINLIFE(temp)));
    return temp;
}

// Returns false without a report if there is no initialiser; each caller posts the error that fits
// its place.
static bool initialise(SYMBOLREC *var) {
    ASTNODEREC *ini = CVARINITVALUE(var, INITOPT_ISDECL);
    if( !ini ) return false;
    ASTNODEREC *construct = ASTTYPEINIEXPANDTOSYM(var, ini, false);
    return ASTAPPENDSTMT(ASTCREATELINK(construct, ASTBEGINLIFE(var)));
}

static SYMBOLREC *initialisedtemp(const FORHEAD &head) {
    SYMBOLREC *temp = HNEWBLOCKVAR(head.type, head.subtype);
    // The declaration is appended before the initialiser is parsed, so that the code which
    // constructs the object comes behind it.
    ASTAPPENDSTMT(HDECLBLOCKVAR(temp));
    if( !initialise(temp) ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    return temp;
}

// A constant in the given type, or a zero after an error.
static ASTNODEREC *toconstant(ASTNODEREC *expr, DTYPE type, SYMBOLREC *subtype) {
    if( ASTNODEREC *conv = ASTCREATECONV(type, subtype, expr) ) return conv;
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    // Callers read the value of the result straight away, so it must be a constant node even after
    // an error.
    return ASTCREATECONSTINT(0, type, subtype);
}

// ---- FOR: the counter

static ASTNODEREC *fallbackcounter() {
    // After an error the loop goes on with an INTEGER variable, so that the rest of the head and
    // the matching NEXT find a usable counter. The mark shows that it replaces a faulty one.
    SYMBOLREC *var = SYMBADDIMPLICITVAR(DT_INTEGER, nullptr, SYMBOPT_PROCSCOPE);
    var->stats |= STAT_MISDECLARED;
    return ASTCREATEVAR(var);
}

static ASTNODEREC *refusecounter(ASTNODEREC *expr) {
    ERRPOSTTOKEN(ERR_EXPECTED_SCALAR_COUNTER, true);
    ASTFREETREE(expr);
    return fallbackcounter();
}

// Null for what is no variable of its own; objects are refused where a parameter holds their address.
static SYMBOLREC *countersymbol(const ASTNODEREC *counter) {
    if( counter->kind == NODE_VAR ) return counter->sym;
    // A parameter passed by reference appears as a dereference of the parameter. The parameter's
    // symbol is enough to keep, as varnode builds the same dereference from it.
    const bool isparam = counter->kind == NODE_DEREF && counter->left->kind == NODE_VAR
                         && (counter->left->sym->attrib & ATTR_PARAMBYREF);
    return isparam && DTYPEPLAIN(counter->type) != DT_STRUCT ? counter->left->sym : nullptr;
}

// Looks one token ahead to tell the forms apart: a name before AS is declared here, and a name
// before a parenthesis is refused. What remains must be a variable that countersymbol accepts.
// Every path returns a node, never null.
static ASTNODEREC *parsecounter(bool &isdeclared) {
    SYMBOLREC *parent;
    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_DEFAULT | NAMEOPT_CURRENTNS);
    if( HATSTMTEND() ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return fallbackcounter();
    }
    if( LEXAHEADID() == KW_AS ) {
        SYMBOLREC *var = CVARDECL(0, false, KW_DIM, true);
        // Tells parsestart that the variable is new, so that an object with a constructor is
        // initialised and not assigned.
        isdeclared = var != nullptr;
        return var ? ASTCREATEVAR(var) : fallbackcounter();
    }
    if( LEXAHEADID() == '(' ) {
        // Reported before the skip, while the current token is still the name.
        ASTNODEREC *counter = refusecounter(nullptr);
        HSKIPTOTOKEN(')', true);
        return counter;
    }
    // A field has no symbol that would stand for it alone, so it cannot be kept as the block's
    // counter.
    if( chain && chain->sym->kind == SYMB_FIELD ) {
        LEXADVANCE(LEXOPT_DIALECTSUFFIX);
        return refusecounter(nullptr);
    }
    ASTNODEREC *counter = CVARIABLE(chain);
    if( !counter ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        if( LEXTOKENCLASS() == TKCLASS_IDENTIFIER ) LEXADVANCE();  // undeclared
        return fallbackcounter();
    }
    return countersymbol(counter) ? counter : refusecounter(counter);
}

// Lets pointers, numbers, enums and structures pass. A constant is reported but kept, since
// CFORSTMT goes on with the type without its constness.
static ASTNODEREC *checkcounter(ASTNODEREC *counter) {
    if( DTYPEISCONST(counter->type) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT);
    if( DTYPEISPTR(counter->type) ) return counter;
    switch( DTYPEBASE(counter->type) ) {
    case DT_BOOLEAN:
        ERRPOSTTOKEN(ERR_TYPE_MISMATCH, true);
        ASTFREETREE(counter);
        return fallbackcounter();
    case DT_BYTE: case DT_UBYTE: case DT_SHORT: case DT_USHORT: case DT_INTEGER: case DT_UINTEGER: case DT_ENUM:
    case DT_LONG: case DT_ULONG: case DT_LONGINT: case DT_ULONGINT: case DT_SINGLE: case DT_DOUBLE: case DT_STRUCT:
        return counter;
    default:
        return refusecounter(counter);
    }
}

// ---- FOR: start, end and step

static void parsestart(FORHEAD &head) {
    if( !HSKIPASSIGNMARK() ) ERRPOSTTOKEN(ERR_EXPECTED_EQUAL);
    SYMBOLREC *counter = head.block.counter.sym;
    // Only a counter declared in this head is constructed from its start value. One that existed
    // before is assigned, even if its type has a constructor.
    if( head.isdeclared && head.initialises() ) {
        if( !initialise(counter) ) ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        return;
    }
    ASTNODEREC *expr = HREQUIREEXPR();
    if( !head.isudt && expr->kind == NODE_CONST ) {
        expr = toconstant(expr, head.type, head.subtype);
        // The variable is assigned below in any case; this copy lets runsnever compare start and
        // end while compiling.
        head.block.counter.value = expr->value;
        head.constants++;
    }
    const DTYPE present = expr->type;
    ASTNODEREC *assign = ASTCREATEASSIGN(varnode(counter), expr);
    if( assign ) ASTAPPENDSTMT(assign);
    else if( head.isudt ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    else postoperator("let", head.type, present);
}

// A constant limit stays in the block as a value of the counter's type. Any other is stored in a
// temporary, so that changes made in the body to what it was computed from do not move the limit.
static void parseend(FORHEAD &head) {
    if( !LEXACCEPTTOKEN(KW_TO) ) ERRPOSTTOKEN(ERR_EXPECTED_TO);
    FORVALUE &end = head.block.end;
    end.type = head.type;
    if( head.initialises() ) {
        end.sym = initialisedtemp(head);
        return;
    }
    ASTNODEREC *expr = HREQUIREEXPR();
    if( head.isudt || expr->kind != NODE_CONST ) {
        end.sym = tempfromexpr(head.limittype, head.subtype, expr);
        return;
    }
    expr = toconstant(expr, head.type, head.subtype);
    end.value = expr->value;
    ASTFREENODE(expr);
    head.constants++;
}

// An unsigned counter may count down: the step keeps its own sign.
static DTYPE steptype(const FORHEAD &head, const ASTNODEREC *expr) {
    const DTYPEROW &row = DTYPEROWOF(head.type);
    if( row.cls != DTCLASS_INTEGER ) return head.type;
    // With a UINTEGER counter, STEP -1 has a signed INTEGER expression, so the step becomes
    // INTEGER and stays -1. A UINTEGER expression gives an unsigned step, which marksign takes as
    // upward.
    bool issigned = !DTYPEISPTR(expr->type) && DTYPEROWOF(expr->type).issigned;
    return issigned ? SYMBMAKESIGNED(head.type) : SYMBMAKEUNSIGNED(head.type);
}

// Settles the direction. If it is known, ispositive has no symbol and its value counts; otherwise
// the symbol is a temporary that testloop reads in each round. Needs the step's type and symbol to
// be set.
static void marksign(FORBLOCK &block) {
    FORVALUE &sign = block.ispositive;
    sign.type = DT_INTEGER;
    const DTYPEROW &row = DTYPEROWOF(block.step.type);
    if( row.cls == DTCLASS_INTEGER && !row.issigned ) {
        // An unsigned step cannot be negative, so the direction is known even if the step itself
        // is in a variable.
        sign.value.i = true;
        return;
    }
    // For a constant step parsestep has already stored the sign.
    if( !block.step.sym ) return;
    // The sign is computed once, before the loop. A step of 0 counts as upward.
    ASTNODEREC *test = ASTCREATEBOP(OP_GE, ASTCREATEVAR(block.step.sym), ASTCREATEZEROVALUE(block.step.type));
    if( !test ) return ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    sign.sym = tempfromexpr(DT_INTEGER, nullptr, test);
}

static void parsestep(FORHEAD &head) {
    FORBLOCK &block = head.block;
    block.hasstep = LEXACCEPTTOKEN(KW_STEP);
    block.step.type = head.type;
    if( head.initialises() ) {
        // Without STEP the symbol stays null, and the operators are called without a step.
        if( block.hasstep ) block.step.sym = initialisedtemp(head);
        return;
    }
    // For numbers and pointers a missing STEP is the constant 1 and takes the same path as a
    // written one.
    ASTNODEREC *expr = block.hasstep ? HREQUIREEXPR() : ASTCREATECONSTINT(1);
    if( head.isudt ) {
        block.step.sym = tempfromexpr(head.type, head.subtype, expr);
        return;
    }
    expr = ASTTRYCASTOVERLOAD(head.type, head.subtype, expr);  // the sign is that of an object's number
    if( !expr ) expr = ASTCREATECONSTINT(1);
    block.step.type = steptype(head, expr);
    if( expr->kind == NODE_CONST ) {
        expr = toconstant(expr, block.step.type, nullptr);
        // The sign is taken after the conversion, from the value that will really be added, and
        // before the node is freed.
        block.ispositive.value.i = ASTCONSTNOTNEGATIVE(expr);
        block.step.value = expr->value;
        ASTFREENODE(expr);
        head.constants++;
    } else {
        block.step.sym = tempfromexpr(block.step.type, nullptr, expr);
    }
    marksign(block);
}

// Without one of the values the loop does not run.
static void parsehead(FORHEAD &head) {
    // Start, end and step are evaluated in this order, and the start is assigned first. In FOR i =
    // 1 TO i + 5 the limit therefore sees the new counter and becomes 6.
    head.block.exitlabel = SYMBNEWLABEL();
    const RESUMESBEHIND values(head.block.exitlabel);
    parsestart(head);
    parseend(head);
    parsestep(head);
}

// ---- FOR: tests

// The counter would wrap around instead of passing its limit.
static bool neverexceeds(const FORBLOCK &block) {
    // Valid only if limit and direction are constants, which CFORSTMT checks first. A UBYTE
    // counting up to 255 goes from 255 to 0, which is again within the limit; counting down to 0
    // wraps to 255 in the same way.
    bool up = block.ispositive.value.i;
    int64_t end = block.end.value.i;
    uint64_t uend = uint64_t(end);
    switch( DTYPEROWOF(block.counter.type).sizeclass ) {
    case SIZECLASS_BYTE:     return up ? end >= INT8_MAX : end <= INT8_MIN;
    case SIZECLASS_UBYTE:    return up ? uend >= UINT8_MAX : uend == 0;
    case SIZECLASS_SHORT:    return up ? end >= INT16_MAX : end <= INT16_MIN;
    case SIZECLASS_USHORT:   return up ? uend >= UINT16_MAX : uend == 0;
    case SIZECLASS_LONG:     return up ? end >= INT32_MAX : end <= INT32_MIN;
    case SIZECLASS_ULONG:    return up ? uend >= UINT32_MAX : uend == 0;
    // The cell is itself 64 bits wide, so no limit can lie beyond the extreme, and equality is
    // enough.
    case SIZECLASS_LONGINT:  return up ? end == INT64_MAX : end == INT64_MIN;
    case SIZECLASS_ULONGINT: return up ? uend == UINT64_MAX : uend == 0;
    default:                 return false;
    }
}

static void comparejump(OPCODE op, const FORVALUE &left, const FORVALUE &right, SYMBOLREC *label) {
    ASTNODEREC *test = ASTCREATEBOP(op, valuenode(left), valuenode(right));
    ASTNODEREC *jump = test ? ASTCREATECONDJUMP(test, label, JUMP_IFTRUE) : nullptr;
    if( jump ) ASTAPPENDSTMT(jump);
    else postoperator(ASTOPINFOTB[op].name);
}

// Everything is constant: a loop that never runs jumps over itself, all others begin at once.
static bool runsnever(const FORBLOCK &block) {
    FORVALUE start = block.counter;
    // The copy loses its symbol so that valuenode yields the constant start and not the variable.
    start.sym = nullptr;
    ASTNODEREC *test = ASTCREATEBOP(block.ispositive.value.i ? OP_LE : OP_GE, valuenode(start), valuenode(block.end));
    test = test ? ASTCREATECONV(DT_INTEGER, nullptr, test) : nullptr;
    // For FOR i = 5 TO 1 the test 5 <= 1 gives the constant 0, so the loop never runs. For 1 TO 10
    // it is true, and the body may begin without a test.
    bool never = test && test->kind == NODE_CONST && test->value.i == 0;
    ASTFREETREE(test);
    return never;
}

// ---- FOR: counters with operators of their own

static ASTNODEREC *callforoperator(SYMBOLREC *udt, OPCODE op, SYMBOLREC *counter, SYMBOLREC *first, SYMBOLREC *second) {
    // Finds the overload of FOR, STEP or NEXT that fits the arguments and calls it on the counter.
    // FOR and STEP take the step, if any, as first argument; NEXT takes the limit first and the
    // step second. Null after a reported error.
    const char *name = ASTOPINFOTB[op].name;
    SYMBOLREC *head = SYMBOPOVERLOADHEAD(udt, op);
    if( !head ) {
        postoperator(name);
        return nullptr;
    }

    ASTNODEREC *firstnode  = first ? ASTCREATEVAR(first) : nullptr;
    ASTNODEREC *secondnode = second ? ASTCREATEVAR(second) : nullptr;
    // The list serves to choose the overload. The second entry is linked only if it exists, so
    // that the list is as long as the count says.
    CALLARG args[2] = { { firstnode, PARAMMODE_UNSET, secondnode ? &args[1] : nullptr },
                        { secondnode, PARAMMODE_UNSET, nullptr } };
    int count = (first != nullptr) + (second != nullptr);
    ERRMSGNUM error = ERR_NONE;
    SYMBOLREC *proc = SYMBRESOLVEOVERLOAD(head, count, count ? args : nullptr, OVLOPT_NONE, error);
    if( proc && SYMBCHECKACCESS(proc) ) return ASTCALLWITHARGS(proc, ASTCREATEVAR(counter), firstnode, secondnode);

    // No call has taken over the argument nodes, so they are freed here.
    ASTFREETREE(firstnode);
    ASTFREETREE(secondnode);
    // NEXT always has the limit as its first argument, so there the second one tells whether a
    // step was given.
    bool hasstep = op == OP_NEXT ? second != nullptr : first != nullptr;
    if( proc ) ERRPOSTLINE(ERR_ILLEGAL_MEMBER_ACCESS, SYMBPROCDISPLAYNAME(proc));
    else if( error ) ERRPOSTTOKEN(error);
    else postoperator(std::string(name) + (hasstep ? " (with step)" : " (without step)"));
    return nullptr;
}

// An object without a constructor gets a step temporary even where no STEP is written, so the
// symbol alone does not tell; hasstep decides.
static SYMBOLREC *stepargument(const FORBLOCK &block) { return block.hasstep ? block.step.sym : nullptr; }

static void steploop(const FORBLOCK &block, OPCODE op) {
    ASTAPPENDSTMT(callforoperator(block.counter.sym->subtype, op, block.counter.sym, stepargument(block), nullptr));
}

// The operator's result is true as long as the loop is to go on.
static void testudtloop(const FORBLOCK &block) {
    SYMBOLREC *counter = block.counter.sym;
    ASTNODEREC *call = callforoperator(counter->subtype, OP_NEXT, counter, block.end.sym, stepargument(block));
    if( call ) HJUMPIF(call, true, block.bodylabel);
}

// ---- FOR and NEXT

void CFORSTMT() {
    LEXADVANCE();
    const bool isreported = ERRISFOLLOWUP();
    // This scope holds the counter declared in the head and the temporaries for limit, step and
    // sign. It must outlast all rounds, so endloop closes it behind the exit label, while the body
    // has a scope of its own.
    ASTNODEREC *outerscope = HOPENSCOPE();
    if( isreported ) ERRPASSOVERSTMT();
    bool isdeclared = false;
    ASTNODEREC *counter = checkcounter(parsecounter(isdeclared));

    COMPSTMTREC *record = HBLOCKPUSH(KW_FOR, STMT_CODE);
    FORHEAD head{ record->forblock, DTYPEPLAIN(counter->type), counter->type & ~DT_CONST, counter->subtype };
    FORBLOCK &block = head.block;
    block.counter.sym  = countersymbol(counter);
    block.counter.type = head.type;
    head.isdeclared = isdeclared;
    head.isudt = head.type == DT_STRUCT;
    // The type details are taken from the counter's tree before it is freed; after that, varnode
    // makes new nodes from the symbol.
    head.hasctor = head.isudt && SYMBHASCTOR(counter->sym);
    ASTFREETREE(counter);

    parsehead(head);

    block.testlabel = SYMBNEWLABEL();
    block.contlabel = SYMBNEWLABEL();
    // An object's FOR operator runs once, behind the three values and before the first test.
    if( head.isudt ) steploop(block, OP_FOR);
    else if( !block.end.sym && !block.ispositive.sym && neverexceeds(block) )
        ERRWARNHERE(WARN_FOR_COUNTER_UNABLE_TO_EXCEED_LIMIT);

    block.start = ASTBEGINLOOP();
    // FOR i = 1 TO n has two constants and enters by the test at the end. With three, the outcome
    // is known: the code either falls into the body or jumps to the exit.
    if( head.constants < 3 ) HJUMPTO(block.testlabel);
    else if( runsnever(block) ) HJUMPTO(block.exitlabel);
    // Placed behind the entry jump, since the test at the end comes back here and must not repeat
    // that jump.
    block.bodylabel = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    HPLACELABEL(block.bodylabel);
    HSKIPFAULTYREST();
    block.scope = HOPENSCOPE();
    block.outerscope = outerscope;
}

// Pointers count elements.
static ASTNODEREC *stepvalue(const FORBLOCK &block) {
    if( !DTYPEISPTR(block.counter.type) ) return valuenode(block.step);
    // A pointer to elements of 4 bytes with STEP 2 moves by 8 bytes, with STEP -1 by -4.
    int64_t length = SYMBCALCDEREFLEN(block.counter.type, block.counter.sym->subtype);
    if( length <= 0 ) {
        ERRPOSTTOKEN(ERR_INCOMPLETE_TYPE);
        // After the report, a length of 1 still lets the step be built.
        length = 1;
    }
    // The step has the pointer's type, so it is read as a plain integer to be multiplied.
    ASTNODEREC *step = block.step.sym ? ASTCREATEVAR(block.step.sym, 0, DT_INTEGER)
                                      : ASTCREATECONSTINT(block.step.value.i);
    return ASTCREATEBOP(OP_MUL, step, ASTCREATECONSTINT(length));
}

static void testloop(const FORBLOCK &block) {
    bool up = block.ispositive.value.i;
    // The direction is known only at run time, so both tests are built and the sign's temporary
    // picks one in each round.
    if( block.ispositive.sym ) {
        SYMBOLREC *positive = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
        HJUMPIF(ASTCREATEVAR(block.ispositive.sym), true, positive);
        comparejump(OP_GE, block.counter, block.end, block.bodylabel);
        // Without this jump a downward loop that has ended would run into the upward test, which
        // could send it back to the body.
        HJUMPTO(block.exitlabel);
        HPLACELABEL(positive);
        // The stored value means nothing when the sign is in a variable; the test below is the
        // upward one here.
        up = true;
    }
    comparejump(up ? OP_LE : OP_GE, block.counter, block.end, block.bodylabel);
}

// Lays out the end of the loop: continue label, step, test label, test, exit label. Entering by
// the test label skips the step, so the start value is tested unchanged. A failed test falls
// through to the exit.
static void endloop(FORBLOCK &block) {
    bool isudt = block.counter.type == DT_STRUCT;
    // Closed before the continue label, so that the body's variables end in each round before the
    // counter is stepped.
    HCLOSESCOPE(block.scope);
    HPLACELABEL(block.contlabel);
    if( isudt ) {
        steploop(block, OP_STEP);
    } else {
        ASTNODEREC *step = ASTCREATEOPASSIGN(OP_ADDSELF, varnode(block.counter.sym),
                                             stepvalue(block), nullptr, BOP_ALLOCRES);
        if( step ) ASTAPPENDSTMT(step);
        else postoperator(ASTOPINFOTB[OP_ADDSELF].name);
    }
    HPLACELABEL(block.testlabel);
    if( isudt ) testudtloop(block);
    else testloop(block);
    ASTENDLOOP(block.start);
    HPLACELABEL(block.exitlabel);
    HCLOSESCOPE(block.outerscope);
}

// "next i" and "next j" in each other's place are one fault.
static void markswapped(const COMPSTMTREC *inner, const SYMBOLREC *counter) {
    // If loop j lies in loop i and "next i" comes first, the mismatch is reported there and loop i
    // is marked. The "next j" that then closes loop i passes without a second report.
    for( COMPSTMTREC *block = inner->forblock.outer; block; block = block->forblock.outer )
        if( block->forblock.counter.sym == counter ) block->forblock.isswapped = true;
}

static void checkcountername(COMPSTMTREC *block) {
    const SYMBOLREC *counter = block->forblock.counter.sym;
    const bool isreported = block->forblock.isswapped || HISMISDECLARED(counter);
    // Skips the name but stops at a comma, so that CNEXTSTMT can go on with the next loop.
    if( isreported ) return HSKIPTOTOKEN(',');
    // Copied now, because CVARIABLE moves past the token and the warning below still needs its
    // text.
    std::string name(LEXTOKENTEXT());
    SYMBOLREC *parent;
    ASTNODEREC *var = CVARIABLE(CNAMELOOKUP(parent, NAMEOPT_DEFAULT | NAMEOPT_CURRENTNS));
    if( !var ) return ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
    // Symbols are compared, not spellings, so another variable of the same name does not match.
    if( countersymbol(var) != counter ) {
        ERRPOSTTOKEN(ERR_FOR_NEXT_VARIABLE_NAME_MISMATCH);
        markswapped(block, countersymbol(var));
    } else if( COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_NEXT ) {
        ERRWARNHERE(WARN_VARIABLE_FOLLOWING_NEXT, name);
    }
    ASTFREETREE(var);
}

// Each pass closes the innermost FOR, so "next j, i" ends the inner loop j and then i. The loop is
// ended whether or not the name fits.
void CNEXTSTMT() {
    LEXADVANCE();
    for( ;; ) {
        COMPSTMTREC *record = HBLOCKTOP(KW_FOR);
        if( !record ) return HSKIPTOTOKEN(TK_EOL);
        const bool isreported = ERRISFOLLOWUP();
        endloop(record->forblock);
        if( isreported ) ERRPASSOVERSTMT();  // "next i, j" in place of "next j, i" is one fault
        bool named = LEXTOKENCLASS() == TKCLASS_IDENTIFIER;
        if( named ) checkcountername(record);
        // Popped last, as the name check still reads the counter and the outer blocks through the
        // record.
        HBLOCKPOP(record);
        // A NEXT without a name closes exactly one loop; only a comma behind a name leads to
        // another.
        if( !named || !HACCEPTCOMMA() ) return;
    }
}
