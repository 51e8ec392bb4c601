// The operators: trees are made of them, types overload them, code generators carry them out.

#pragma once

enum NODEKIND : unsigned char;  // of the tree

// The rows of the operator table. Member operators come first: a structure keeps its own table of
// them, up to OP_MEMBERCOUNT.
enum OPCODE : unsigned char {
    OP_LET, OP_ADDSELF, OP_SUBSELF, OP_MULSELF, OP_DIVSELF, OP_INTDIVSELF, OP_MODSELF, OP_ANDSELF,
    OP_ORSELF, OP_ANDALSOSELF, OP_ORELSESELF, OP_XORSELF, OP_EQVSELF, OP_IMPSELF, OP_SHLSELF,
    OP_SHRSELF, OP_POWSELF, OP_CONCATSELF,
    OP_NEWSELF, OP_NEWVECSELF, OP_DELSELF, OP_DELVECSELF, OP_ADDROF, OP_PTRINDEX, OP_FOR, OP_STEP,
    OP_NEXT, OP_CAST,
    OP_ADD, OP_SUB, OP_MUL, OP_DIV, OP_INTDIV, OP_MOD, OP_AND, OP_OR, OP_ANDALSO, OP_ORELSE, OP_XOR,
    OP_EQV, OP_IMP, OP_SHL, OP_SHR, OP_POW, OP_CONCAT,
    OP_EQ, OP_GT, OP_LT, OP_NE, OP_GE, OP_LE, OP_IS,
    OP_NOT, OP_BOOLNOT, OP_PLUS, OP_NEG, OP_HADD, OP_ABS, OP_SGN, OP_SIN, OP_ASIN, OP_COS, OP_ACOS,
    OP_TAN, OP_ATAN, OP_ATAN2, OP_SQRT, OP_RSQRT, OP_RCP, OP_LOG, OP_EXP, OP_FLOOR, OP_FIX, OP_FRAC,
    OP_LEN, OP_CONVFD2FS, OP_SWZREP,
    OP_DEREF, OP_FLDDEREF, OP_NEW, OP_NEWVEC, OP_DEL, OP_DELVEC, OP_TOINT,
    OP_LOAD, OP_LOADRES, OP_SPILLREGS, OP_PUSH, OP_PUSHUDT, OP_STACKALIGN,
    OP_JEQ, OP_JGT, OP_JLT, OP_JNE, OP_JGE, OP_JLE, OP_JMP, OP_LABEL, OP_CALLFUNCT, OP_CALLPTR, OP_JUMPPTR,
    OP_MEMMOVE, OP_MEMCLEAR, OP_VASTART, OP_VAEND, OP_VACOPY, OP_VAARG,
    OP_DBGLINEINI, OP_DBGLINEEND, OP_DBGSCOPEINI, OP_DBGSCOPEEND, OP_LITCOMMENT, OP_LITASM,
    OP_COUNT,
    OP_TOSIGNED = OP_COUNT, OP_TOUNSIGNED,  // no rows: only dumps know them
    OP_NAMECOUNT,
    OP_NONE = 255
};
constexpr int OP_MEMBERCOUNT = OP_CAST + 1;

enum OPFLAG : unsigned char {
    OPF_MEMBER      = 1,  // overloads live in the structure, not in the global table
    OPF_COMMUTATIVE = 2,
    OPF_NORESULT    = 4,
    OPF_RELATIONAL  = 8
};

struct OPINFOROW {
    NODEKIND    kind;  // the node that carries the operator
    unsigned    flags; // OPF_*
    const char *name;
    OPCODE      self;  // "+" names "+=" here, and "+=" names "+"
};

extern const OPINFOROW   ASTOPINFOTB[OP_COUNT];

inline bool ASTISRELOP(OPCODE op) { return (ASTOPINFOTB[op].flags & OPF_RELATIONAL) != 0; }
