// Procedures and their statements: every statement of a program comes in through ASTAPPENDSTMT.
//
// The pipeline may rebuild a tree, so whoever remembers a statement keeps the node that came back,
// not the one that went in. A body is emitted as soon as it is closed and needed, so that few trees are
// in memory at a time; procedures that close while another one is closing wait in the list.

#pragma once

#include "ast/ast.h"

void ASTPROCSTARTUP();
void ASTPROCSHUTDOWN();

// All take null and return the finished statement, or null when nothing was left of it.
ASTNODEREC *ASTAPPENDSTMT(ASTNODEREC *tree);
ASTNODEREC *ASTAPPENDPARTSTMT(ASTNODEREC *tree);                       // more follows that needs the same temporaries
ASTNODEREC *ASTINSERTSTMTAFTER(ASTNODEREC *tree, ASTNODEREC *anchor);  // no anchor: at the head
ASTNODEREC *ASTINSERTDECLSTMT(ASTNODEREC *tree);                       // where the body's declarations go
SYMBOLREC  *ASTADDCONTEXT();  // null at first: what the runtime library keeps for the procedure, until its end

ASTNODEREC *ASTFIRSTCODESTMT(const ASTNODEREC *proc);
bool        ASTISEMPTYBODY(const ASTNODEREC *proc);  // it has nothing but the labels of its entry and exit

void ASTOPENPROC(SYMBOLREC *proc, bool ismodlevel = false);
// False when a label is undefined or a jump enters a block wrongly. `endcall`: the runtime's end call.
bool ASTCLOSEPROC(bool endcall = false);

// Whoever calls a procedure or takes its address says so: nobody else emits a PRIVATE one.
void ASTNEEDPROC(SYMBOLREC *proc);
inline void ASTNEEDSYM(SYMBOLREC *sym) {
    if( sym->kind == SYMB_PROC ) ASTNEEDPROC(sym);
    else sym->stats |= STAT_ACCESSED;
}

void ASTFLUSHPROC(ASTNODEREC *proc, bool emit);
