// ERASE, LBOUND and UBOUND.

#include "parser/built-ins/array.h"

#include "ast/build.h"
#include "ast/const.h"
#include "ast/proc.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/expressions/variable.h"
#include "parser/recovery.h"
#include "runtime-calls/array.h"

// A whole array, named with or without "()". Null after an error.
static ASTNODEREC *arrayoperand(bool before) {
    ASTNODEREC *expr = CVARORDEREF(VARORDEREF_WHOLEARRAY | VARORDEREF_CALLS);
    if( !expr ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return nullptr;
    }
    // The array may come wrapped in a node for missing indexes. That is taken off first, as the
    // symbol is looked for on the node below.
    expr = ASTUNWRAPNIDXARRAY(expr);
    if( expr->sym && SYMBISARRAY(expr->sym) ) {
        HACCEPTEMPTYPARENS();
        return expr;
    }
    ERRPOSTTOKEN(ERR_EXPECTED_ARRAY, before);
    ASTFREETREE(expr);
    return nullptr;
}

void CERASESTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    do {
        ASTNODEREC *array = arrayoperand(false);
        if( !array ) {
            // Stops at the next comma. `continue` goes to the loop's condition, which takes that
            // comma, so the arrays after a faulty one are still read.
            HSKIPTOTOKEN(',');
            continue;
        }
        if( DTYPEISCONST(array->type) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT);
        // A parameter passed by descriptor counts as dynamic, too. Any other array is cleared
        // instead of erased.
        bool isdynamic = array->sym->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC);
        ASTAPPENDSTMT(isdynamic ? RTLCALLARRAYERASE(array, true, true) : RTLCALLARRAYCLEAR(array));
    } while( HACCEPTCOMMA() );
}

ASTNODEREC *CARRAYBOUNDFUNCTION(int token) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *array = arrayoperand(true);
    if( !array ) {
        HSKIPTOTOKEN(')', true);
        // The zero stands in for the bound, so the expression around the call can go on after the
        // reported error.
        return ASTCREATECONSTINT(0);
    }
    // The first dimension is the default: ubound(a) means ubound(a, 1).
    ASTNODEREC *dimension = HACCEPTCOMMA() ? HREQUIREEXPR(DT_INTEGER) : ASTCREATECONSTINT(1);
    HEXPECTRPAREN();
    return ASTARRAYBOUNDOF(array, dimension, TOKENID(token));
}
