// Calls for maths, start-up and end, threads, and type tests.

#pragma once

#include "runtime-calls/rtl.h"

// ---- operators that not every backend writes inline

ASTNODEREC *RTLCALLPOW(ASTNODEREC *base, ASTNODEREC *exponent);
ASTNODEREC *RTLCALLDIVDI3(DTYPE type, ASTNODEREC *dividend, DTYPE dividendtype, ASTNODEREC *divisor, DTYPE divisortype);
ASTNODEREC *RTLCALLMODDI3(DTYPE type, ASTNODEREC *dividend, DTYPE dividendtype, ASTNODEREC *divisor, DTYPE divisortype);
// Null for an operator that all backends write inline.
ASTNODEREC *RTLCALLMATHUNARY(OPCODE op, ASTNODEREC *operand);
ASTNODEREC *RTLCALLMATHBINARY(OPCODE op, ASTNODEREC *left, ASTNODEREC *right);

ASTNODEREC *RTLCALLISTYPEOF(ASTNODEREC *object, ASTNODEREC *typerecord);

// ---- start-up and end

ASTNODEREC *RTLCALLINIT(ASTNODEREC *argc, ASTNODEREC *argv);  // the main procedure's first calls
void        RTLCALLINITMODULE(ASTNODEREC *after);             // where module-level code runs without it
bool        RTLCALLEND(ASTNODEREC *code);                     // null: 0
ASTNODEREC *RTLCALLATEXIT(ASTNODEREC *address);
bool        RTLCPUCHECK();

// ---- run when certain routines are called

bool RTLADDADVAPI32(SYMBOLREC *proc);
bool RTLTHREADSUSED(SYMBOLREC *proc);
bool RTLTHREADCALLUSED(SYMBOLREC *proc);
