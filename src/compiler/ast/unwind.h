// What errors do to the variables of a procedure with ON ERROR GOTO: the handler may stand outside of the
// failing statement's blocks, and behind declarations that have not run yet.
//
// Such a procedure notes which of its variables are alive. In front of its handlers it destroys those that the
// error leaves behind, and gives those that it has jumped over their default value, unless that takes a
// constructor of the program's own. Elsewhere the nodes made here cost nothing.

#pragma once

#include "ast/ast.h"

// Behind the construction of a local variable or temporary. Null when errors change nothing about it.
ASTNODEREC *ASTBEGINLIFE(SYMBOLREC *var);
void        ASTLOWERBIRTH(const SYMBOLREC *temp);  // of one that a node constructs while it is lowered
// Destroys it, if it is alive.
ASTNODEREC *ASTENDLIFE(SYMBOLREC *var);

// Where the runtime library goes with an error for the handler at the label
SYMBOLREC *ASTHANDLERENTRY(SYMBOLREC *label);
// The way from all these entries to the handlers. It stands in front of the procedure's exit.
void ASTWRITEHANDLERWAY(ASTNODEREC *proc);
// Where the procedure has a RESUME, the errors of its checks tell where it may go.
void ASTRESUMEBEHINDCHECKS(ASTNODEREC *proc);
// Behind the exit: what errors have left and RESUME did not go back to
void ASTENDLIVESLEFT(ASTNODEREC *proc);

VREGREC *ASTLOADBEGINLIFE(ASTNODEREC *node);
VREGREC *ASTLOADENDLIFE(ASTNODEREC *node);

// ---- RESUME NEXT

// While it lives, what is parsed becomes several statements, or a condition: behind an error in it, RESUME NEXT goes on
// at this label. A null becomes one when something can fail.
class RESUMESBEHIND {
    SYMBOLREC **outer = ast.behind;
public:
    explicit RESUMESBEHIND(SYMBOLREC *&label) { ast.behind = &label; }
    ~RESUMESBEHIND() { ast.behind = outer; }
    RESUMESBEHIND(const RESUMESBEHIND &) = delete;
    RESUMESBEHIND &operator=(const RESUMESBEHIND &) = delete;
};
// That label, or null where RESUME NEXT simply goes on behind what has failed
SYMBOLREC *ASTLABELBEHIND();
