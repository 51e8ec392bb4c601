// Calls for strings: assignment, concatenation, comparison, conversion, and the text functions.
//
// Texts come as strings, as buffers with a terminator and as wide buffers. The last have routines of
// their own; those for 8-bit texts are told beside each text how long its buffer is.

#pragma once

#include "runtime-calls/rtl.h"

#include <optional>

// ---- assignment. `isinit`: the target holds no text yet.

ASTNODEREC *RTLCALLSTRASSIGN(ASTNODEREC *target, ASTNODEREC *source, bool isinit = false);
ASTNODEREC *RTLCALLWSTRASSIGN(ASTNODEREC *target, ASTNODEREC *source, bool isinit = false);
// At the procedure's end: its result, which RETURN gives a first text, may hold one by then.
void        RTLREPLACERETURNEDTEXTS(const ASTNODEREC *proc, const SYMBOLREC *result);
// `byref`: the source may share the target's storage.
ASTNODEREC *RTLCALLSTRCONCATASSIGN(ASTNODEREC *target, ASTNODEREC *source, bool byref = false);
ASTNODEREC *RTLCALLWSTRCONCATASSIGN(ASTNODEREC *target, ASTNODEREC *source);
// target = left + right, of two variables that mostly are one
ASTNODEREC *RTLCALLSTRJOINASSIGN(ASTNODEREC *target, ASTNODEREC *left, ASTNODEREC *right);
// A procedure had a copy of the target's text: it comes back if it is no longer the original.
ASTNODEREC *RTLCALLSTRCOPYBACK(ASTNODEREC *target, ASTNODEREC *text, ASTNODEREC *original);
bool        RTLCALLSTRSWAP(ASTNODEREC *left, ASTNODEREC *right);
bool        RTLCALLWSTRSWAP(ASTNODEREC *left, ASTNODEREC *right);

// ---- concatenation and comparison

ASTNODEREC *RTLCALLSTRCONCAT(ASTNODEREC *left, DTYPE lefttype, ASTNODEREC *right, DTYPE righttype, bool leftfirst);
ASTNODEREC *RTLCALLWSTRCONCAT(ASTNODEREC *left, DTYPE lefttype, ASTNODEREC *right, DTYPE righttype, bool leftfirst);
// A long below, equal to or above 0
ASTNODEREC *RTLCALLSTRCOMPARE(ASTNODEREC *left, DTYPE lefttype, ASTNODEREC *right, DTYPE righttype);
ASTNODEREC *RTLCALLWSTRCOMPARE(ASTNODEREC *left, ASTNODEREC *right);
// An integer that compares with those of literals of at most one byte, the only ones that have a rank, as the texts do
ASTNODEREC *RTLCALLSTRRANK(ASTNODEREC *text);
std::optional<int64_t> RTLRANKOF(const ASTNODEREC *literal);
// It is compared with a literal up to the literal's first zero, too.
bool        RTLENDSATZERO(const ASTNODEREC *text);
// Ends the literals in a text at their first zeros. False when they have none.
bool        RTLCUTATZERO(ASTNODEREC *&text);

// ---- temporaries

ASTNODEREC *RTLCALLSTRDELETE(ASTNODEREC *expr);
ASTNODEREC *RTLCALLSTRALLOCTEMPRESULT(ASTNODEREC *expr);
ASTNODEREC *RTLCALLSTRALLOCTEMPDESC(ASTNODEREC *expr);  // a string over the buffer itself; null for other types
bool        RTLISTEMPDESC(const ASTNODEREC *expr);      // such a string
ASTNODEREC *RTLCALLSTRCOPY(ASTNODEREC *text);           // with characters of its own, wide or not
ASTNODEREC *RTLCALLWSTRALLOC(ASTNODEREC *count);

// ---- conversion: null when the type has none

ASTNODEREC *RTLCALLWSTRTOSTR(ASTNODEREC *expr);
ASTNODEREC *RTLCALLTOSTR(ASTNODEREC *expr, bool qbpadding = false);
ASTNODEREC *RTLCALLTOWSTR(ASTNODEREC *expr);
ASTNODEREC *RTLCALLVAL(ASTNODEREC *expr, DTYPE type);

// ---- the text functions

ASTNODEREC *RTLCALLSTRMID(ASTNODEREC *text, ASTNODEREC *start, ASTNODEREC *length);
ASTNODEREC *RTLCALLSTRASSIGNMID(ASTNODEREC *target, ASTNODEREC *start, ASTNODEREC *length, ASTNODEREC *source);
bool        RTLCALLSTRLRSET(ASTNODEREC *target, ASTNODEREC *source, bool isright);
ASTNODEREC *RTLCALLSTRFILL(ASTNODEREC *count, ASTNODEREC *fill);
ASTNODEREC *RTLCALLWSTRFILL(ASTNODEREC *count, ASTNODEREC *fill);
ASTNODEREC *RTLCALLSTRLEN(ASTNODEREC *text);
ASTNODEREC *RTLCALLWSTRLEN(ASTNODEREC *text);
ASTNODEREC *RTLCALLSTRASC(ASTNODEREC *text, ASTNODEREC *position);
ASTNODEREC *RTLCALLSTRCHR(const std::vector<ASTNODEREC *> &codes, bool wide);
ASTNODEREC *RTLCALLSTRINSTR(ASTNODEREC *start, ASTNODEREC *text, ASTNODEREC *pattern, bool any);
ASTNODEREC *RTLCALLSTRINSTRREV(ASTNODEREC *start, ASTNODEREC *text, ASTNODEREC *pattern, bool any);
ASTNODEREC *RTLCALLSTRTRIM(ASTNODEREC *text, ASTNODEREC *chars, bool any);
ASTNODEREC *RTLCALLSTRRTRIM(ASTNODEREC *text, ASTNODEREC *chars, bool any);
ASTNODEREC *RTLCALLSTRLTRIM(ASTNODEREC *text, ASTNODEREC *chars, bool any);
ASTNODEREC *RTLCALLSTRCASE(ASTNODEREC *text, ASTNODEREC *mode, bool lower);
