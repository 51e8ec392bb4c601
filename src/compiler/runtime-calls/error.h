// Calls for error handling, GOSUB, DATA and profiling.
//
// A routine that returns an error number is checked where its call stands as a statement: the runtime
// library answers an error with the address at which the program goes on.

#pragma once

#include "runtime-calls/rtl.h"

// ---- errors

enum RTERROR : int { RTERROR_RETURN_WITHOUT_GOSUB = 16, RTERROR_OUT_OF_BOUNDS = 30, RTERROR_NULL_POINTER = 31 };

// The tree to append in place of a call that returns an error number. RESUME NEXT goes on behind it, or where
// ASTLABELBEHIND tells.
ASTNODEREC *RTLADDERRORCHECK(ASTNODEREC *call);
// What a BOUNDCHK or PTRCHK found
ASTNODEREC *RTLTHROWCHECKED(const ASTNODEREC *check, SYMBOLREC *resume = nullptr, SYMBOLREC *resumenext = nullptr);
void        RTLCALLERRORTHROWEX(ASTNODEREC *number, int line, std::string_view module);  // the ERROR statement
// What ON ERROR GOTO 0 gives in place of a label's address.
enum NOHANDLER { HANDLER_GIVES_UP = -1, HANDLER_NONE };  // a handler says it, which may not have come to its end yet
void        RTLCALLERRORSETHANDLER(ASTNODEREC *handler);
void        RTLCALLERRORGIVEUP();  // the handler's text ends here: an error that it has given up ends the program
// At the procedure's end: a jump from further down may show that a text is no handler's. ON ERROR GOTO 0 gives nothing
// up there.
void        RTLSETTLEHANDLERTEXTS(const ASTNODEREC *proc);
void        RTLCALLERRORDROPHANDLER(SYMBOLREC *proc);  // at its end; nothing without an ON ERROR
ASTNODEREC *RTLCALLERRORGETNUM();
void        RTLCALLERRORSETNUM(ASTNODEREC *number);
void        RTLCALLERRORRESUME(bool isnext);
// A report names the source and procedure that an error happened in: the caller's come back at the end.
ASTNODEREC *RTLCALLPROCENTER(SYMBOLREC *proc);
ASTNODEREC *RTLCALLPROCLEAVE(SYMBOLREC *proc);

// ---- DATA

bool RTLCALLDATAREAD(ASTNODEREC *target);  // false: no value can be read into this type
void RTLCALLDATARESTORE(SYMBOLREC *label, ASTNODEREC *after = nullptr);

// ---- GOSUB through the runtime library. `context`: the address of the procedure's

ASTNODEREC *RTLCALLGOSUBPUSH(ASTNODEREC *context);
ASTNODEREC *RTLCALLGOSUBPOP(ASTNODEREC *context);
void        RTLCALLGOSUBRETURN(ASTNODEREC *context);                     // with jump buffers
ASTNODEREC *RTLCALLGOSUBBACK(ASTNODEREC *context, ASTNODEREC *otherwise);  // the address that the GOSUB left
ASTNODEREC *RTLCALLGOSUBEXIT(ASTNODEREC *context);
ASTNODEREC *RTLCALLSETJMP(ASTNODEREC *buffer);

// ---- profiling

ASTNODEREC *RTLCALLMCOUNT();
void        RTLCALLMONSTARTUP();
