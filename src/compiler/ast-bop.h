// Binary operations: types, overloads, pointer arithmetic and texts.

#pragma once

#include "ast.h"

// `label`: a comparison that branches. `tempscope`: the temporaries of the right side of ANDALSO and ORELSE.
// Null means that the operator does not take these operands; the caller reports it.
ASTNODEREC *ASTCREATEBOP(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, SYMBOLREC *label = nullptr, unsigned options = BOP_ALLOCRES, uint32_t tempscope = 0);
ASTNODEREC *ASTCREATEOPASSIGN(OPCODE selfop, ASTNODEREC *target, ASTNODEREC *source, SYMBOLREC *label = nullptr, unsigned options = BOP_ALLOCRES);
void ASTCONVERTOPERAND(DTBASE base, DTYPE &type, DTCLASS &cls, ASTNODEREC *& node);
DTBASE ASTINTTYPEFORINTOP(DTYPE type);
bool ASTISBOOLEANLIKE(const ASTNODEREC *node);
bool ASTISMIXEDBOOLEAN(const ASTNODEREC *left, const ASTNODEREC *right);
ASTNODEREC *ASTBOPRETRYUDTLEFT(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, unsigned options, uint32_t tempscope);
ASTNODEREC *ASTBOPRETRYUDTRIGHT(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, unsigned options, uint32_t tempscope);
ASTNODEREC *ASTCREATEPTRARITH(OPCODE op, ASTNODEREC *pointer, ASTNODEREC *other, bool swapped);
bool ASTCHECKPTROPERATOR(OPCODE op, DTYPE othertype, DTCLASS othercls);
void ASTPREPARECONCATOPERANDS(ASTNODEREC *& left, ASTNODEREC *& right);
ASTNODEREC *ASTFOLDSTRCONCAT(ASTNODEREC *left, ASTNODEREC *right);
ASTNODEREC *ASTFOLDWSTRCONCAT(ASTNODEREC *left, ASTNODEREC *right);
ASTNODEREC *ASTFOLDSTRCOMPARE(OPCODE op, ASTNODEREC *left, ASTNODEREC *right);
ASTNODEREC *ASTFOLDWSTRCOMPARE(OPCODE op, ASTNODEREC *left, ASTNODEREC *right);
bool ASTWSTRDEREFTOWCHAR(ASTNODEREC *node, DTYPE &type);
VREGREC *ASTLOADBOP(ASTNODEREC *node);
