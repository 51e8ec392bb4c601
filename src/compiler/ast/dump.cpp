// Trees as text, for the compiler's own developers.

#include "ast/dump.h"

#include "symbols/text.h"

#include <cstdio>

// Turns syntax trees into text on standard output, one node to a line with its children slanting
// away below it. ASTDUMPTREE hands the root to dumpnode, which takes the wording from
// ASTNODEDUMPTEXT, lets dumpline place it, and goes down the left child before the right one. The
// two name tables are indexed by operation and by node kind, so their order must follow that of
// the enumerations. The tree itself is not changed.
static constexpr const char *opnames[OP_NAMECOUNT] = {
    "=", "+=", "-=", "*=", "/=", "\\=", "MOD=", "AND=", "OR=", "ANDALSO=", "ORELSE=", "XOR=",
    "EQV=", "IMP=", "SHL=", "SHR=", "^=", "&=", "new=", "new[]=", "del=", "del[]=", "ADDROF",
    "PTRINDEX", "FOR", "STEP", "NEXT", "CAST", "+", "-", "*", "/", "\\", "MOD", "AND", "OR",
    "ANDALSO", "ORELSE", "XOR", "EQV", "IMP", "SHL", "SHR", "^", "&", "==", ">", "<", "<>", ">=",
    "<=", "IS", "NOT", "BOOLNOT", "+", "NEG", "HADD", "ABS", "SGN", "SIN", "ASIN", "COS", "ACOS",
    "TAN", "ATAN", "ATAN2", "SQRT", "RSQRT", "RCP", "LOG", "EXP", "FLOOR", "FIX", "FRAC", "LEN",
    "CONVFD2FS", "SWZREP", "DEREF", "FLDDEREF", "NEW", "NEW_VEC", "DEL", "DEL_VEC", "TOINT",
    "LOAD", "LOADRES", "SPILLREGS", "PUSH", "PUSHUDT", "STACKALIGN", "JEQ", "JGT", "JLT", "JNE",
    "JGE", "JLE", "JMP", "LABEL", "CALLFUNCT", "CALLPTR", "JUMPPTR", "MEMMOVE", "MEMCLEAR",
    "VA_START", "VA_END", "VA_COPY", "VA_ARG", "DBG_LINEINI", "DBG_LINEEND", "DBG_SCOPEINI",
    "BDG_SCOPEEND", "LIT_COMMENT", "LIT_ASM", "TOSIGNED", "TOUNSIGNED",
};
// A new node kind needs its name at the same position here. The size comes from NODE_COUNT, so a
// name left out still compiles, shifts the later ones and leaves a null pointer at the end.
static constexpr const char *kindnames[NODE_COUNT] = {
    "NOP", "LOAD", "ASSIGN", "BOP", "UOP", "CONV", "ADDROF", "BRANCH", "JMPTB", "CALL",
    "CALLCTOR", "STACK", "MEM", "LOOP", "COMP", "LINK", "CONST", "VAR", "IDX", "FIELD", "DEREF",
    "LABEL", "ARG", "OFFSET", "DECL", "NIDXARRAY", "IIF", "LIT", "ASM", "DATASTMT", "DBG",
    "BOUNDCHK", "PTRCHK", "SCOPEBEGIN", "SCOPEEND", "SCOPE_BREAK", "TYPEINI", "TYPEINI_PAD",
    "TYPEINI_ASSIGN", "TYPEINI_CTORCALL", "TYPEINI_CTORLIST", "TYPEINI_SCOPEINI",
    "TYPEINI_SCOPEEND", "PROC", "MACRO", "BEGINLIFE", "ENDLIFE",
};

std::string ASTOPDUMPNAME(int op) {
    // A number outside the table is printed as it is, for instance as OP:500, instead of reading
    // past the array.
    if( op >= 0 && op < OP_NAMECOUNT ) return opnames[op];
    return "OP:" + std::to_string(op);
}

std::string ASTKINDDUMPNAME(int kind) {
    if( kind >= 0 && kind < NODE_COUNT ) return kindnames[kind];
    return "CLASS:" + std::to_string(kind);
}

static std::string labeltext(const SYMBOLREC *sym) {
    if( !sym ) return {};
    // Labels made with an empty name, as those of IIF, are shown by their alias.
    return std::string(sym->name.empty() ? sym->alias : sym->name);
}

static std::string typetext(const ASTNODEREC *node) { return " (" + SYMBTYPETOSTR(node->type, node->subtype) + ")"; }

static std::string consttext(const ASTNODEREC *node) {
    // The class of the type tells whether value.f or value.i holds the number.
    if( DTYPEROWOF(node->type).cls != DTCLASS_FLOAT ) return std::to_string(node->value.i);
    char text[40];
    // Sixteen digits show .1 as 0.1, where seventeen would give 0.10000000000000001. Sign, point
    // and exponent included, the text stays well below 40 characters.
    snprintf(text, sizeof text, "%.16g", node->value.f);
    return text;
}

std::string ASTNODEDUMPTEXT(const ASTNODEREC *node) {
    const std::string name = node->sym ? std::string(node->sym->name) : "<NULL>";
    switch( node->kind ) {
    case NODE_BOP:
        // A comparison that was negated by flag keeps its operator, so it prints as !< and not as
        // >=, which would differ for a NaN.
        return (ASTISRELOP(node->op.op) && (node->op.options & BOP_INVERSE) ? "!" : "") + ASTOPDUMPNAME(node->op.op) +
               " =-= " + labeltext(node->op.label);
    case NODE_UOP:        return ASTOPDUMPNAME(node->op.op);
    case NODE_CONST:      return consttext(node) + typetext(node);
    case NODE_VAR:        return "VAR( " + name + " )" + typetext(node);
    case NODE_FIELD:      return "FIELD( " + name + " )" + typetext(node);
    case NODE_DECL:       return node->sym ? "DECL( " + name + " )" : "DECL" + typetext(node);
    case NODE_CALL:       return "CALL( " + name + " )";
    case NODE_LABEL:      return "LABEL: " + labeltext(node->sym);
    case NODE_BRANCH:     return "BRANCH: " + ASTOPDUMPNAME(node->branch.op) + " " + labeltext(node->branch.label);
    case NODE_SCOPEBEGIN: return "SCOPEBEGIN: " + labeltext(node->sym);
    case NODE_TYPEINI: case NODE_TYPEINI_PAD: case NODE_TYPEINI_ASSIGN: case NODE_TYPEINI_CTORCALL:
    case NODE_TYPEINI_CTORLIST: case NODE_TYPEINI_SCOPEINI: case NODE_TYPEINI_SCOPEEND: {
        const bool    ishead = node->kind == NODE_TYPEINI;
        // The head has its offset in typeini and gets its length from its type; the other kinds
        // carry both in entry.
        const int64_t ofs    = ishead ? node->typeini.ofs : node->entry.ofs;
        const int64_t bytes  = ishead ? SYMBCALCLEN(node->type, node->subtype) : node->entry.size;
        return ASTKINDDUMPNAME(node->kind) + "( offset=" + std::to_string(ofs) + ", bytes=" + std::to_string(bytes)
               + " ) " + typetext(node);
    }
    case NODE_MACRO:      return "MACRO: " + ASTOPDUMPNAME(node->op.op) + " " + typetext(node);
    case NODE_LINK:
        // The ending names the side whose value the link yields; a bare dash means neither.
        return "*" + ASTKINDDUMPNAME(node->kind) + typetext(node) + "-" +
               (node->link.result == LINK_LEFT ? "L" : node->link.result == LINK_RIGHT ? "R" : "");
    default:              return ASTKINDDUMPNAME(node->kind) + typetext(node);
    }
}

// A left child's text ends at its column, a right child's begins there; the depth stands in front.
static void dumpline(const std::string &text, int column, int side, int depth) {
    // At column 40 a left child's text of ten characters gets 30 places in front of it.
    if( side < 0 ) column -= int(text.size());
    if( side > 0 ) column -= 1;
    if( depth < 0 ) {
        column -= 1;
    } else {
        const std::string digits = std::to_string(depth);
        fputs(digits.c_str(), stdout);
        fputc(' ', stdout);
        // The depth and its blank already take room on the line, so the padding shrinks by as
        // much.
        column -= int(digits.size()) + 1;
    }
    // printf would take a negative width as padding of that size, hence the floor of 0; a long
    // text then follows the depth directly.
    printf("%*s%s\n", column > 0 ? column : 0, "", text.c_str());
}

static void dumpnode(const ASTNODEREC *node, int column, int side, int depth) {
    constexpr int MINCOLUMN = 5, MAXCOLUMN = 75, MIDDLE = 40;
    // Each level moves two columns: a chain of right children from 40 would reach 76 at depth 18
    // and starts again at 40. The depth in front keeps the levels apart.
    if( column < MINCOLUMN || column > MAXCOLUMN ) column = MIDDLE;
    // Reached for an empty root, since missing children are skipped below.
    if( !node ) {
        puts("<NULL>");
        return;
    }
    dumpline(ASTNODEDUMPTEXT(node), column, side, depth);
    // The blanks before a lone backslash keep it where it stands in a pair. A leaf gets an empty
    // line.
    dumpline(node->left && node->right ? "/ \\" : node->left ? "/" : node->right ? "  \\" : "",
             node->left || node->right ? column - 2 : 0, 0, -1);
    if( node->left ) dumpnode(node->left, column - 2, -1, depth + 1);
    if( node->right ) dumpnode(node->right, column + 2, 1, depth + 1);
}

void ASTDUMPTREE(const ASTNODEREC *tree, int column) { dumpnode(tree, column, -1, 0); }

void ASTDUMPLIST(const ASTNODEREC *first, int column) {
    for( ; first; first = first->next ) ASTDUMPTREE(first, column);
}
