// Calls for files, input and the console.

#pragma once

#include "rtl.h"

// Declares the builders that turn file, input and console operations into runtime library calls.
// Builders returning ASTNODEREC * hand back a tree, and those returning bool only report success;
// isfunction separates the form used in an expression from the statement. RTLCALLFILEOPEN takes an
// OPENDEVICE for the kind of target, numbered from OPEN_FILE, 0, to OPEN_QB, 7. In the LINE INPUT
// and INPUT builders one operand, fileorprompt, has two meanings, and isfile tells which applies.
enum OPENDEVICE : int { OPEN_FILE, OPEN_CONS, OPEN_ERR, OPEN_PIPE, OPEN_SCRN, OPEN_LPT, OPEN_COM, OPEN_QB };
ASTNODEREC *RTLCALLFILEOPEN(ASTNODEREC *name, ASTNODEREC *mode, ASTNODEREC *access, ASTNODEREC *lock, ASTNODEREC *file, ASTNODEREC *length, ASTNODEREC *encoding, bool isfunction, OPENDEVICE device);
ASTNODEREC *RTLCALLFILEOPENSHORT(ASTNODEREC *name, ASTNODEREC *mode, ASTNODEREC *access, ASTNODEREC *lock, ASTNODEREC *file, ASTNODEREC *length, bool isfunction);
ASTNODEREC *RTLCALLFILECLOSE(ASTNODEREC *file, bool isfunction);
bool RTLCALLFILESEEK(ASTNODEREC *file, ASTNODEREC *position);
ASTNODEREC *RTLCALLFILETELL(ASTNODEREC *file);
ASTNODEREC *RTLCALLFILEPUT(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *source, ASTNODEREC *elements, bool isfunction);
ASTNODEREC *RTLCALLFILEPUTARRAY(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *array, bool isfunction);
ASTNODEREC *RTLCALLFILEGET(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *target, ASTNODEREC *elements, ASTNODEREC *bytesread, bool isfunction);
ASTNODEREC *RTLCALLFILEGETARRAY(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *array, ASTNODEREC *bytesread, bool isfunction);
// The kind of result hangs on token, which comes as a plain number and not as a tree.
ASTNODEREC *RTLCALLFILESTRINPUT(ASTNODEREC *count, ASTNODEREC *file, int token);
bool RTLCALLLINEINPUT(bool isfile, ASTNODEREC *fileorprompt, ASTNODEREC *target, ASTNODEREC *length, bool question, bool newline);
bool RTLCALLLINEINPUTWSTR(bool isfile, ASTNODEREC *fileorprompt, ASTNODEREC *target, ASTNODEREC *length, bool question, bool newline);
// Takes the source or prompt but no target; targets go one by one to RTLCALLINPUTITEM, which has
// no file operand of its own.
bool RTLCALLINPUTBEGIN(bool isfile, ASTNODEREC *fileorprompt, bool question, bool newline);
bool RTLCALLINPUTITEM(ASTNODEREC *target);
bool RTLCALLFILELOCK(bool islock, ASTNODEREC *file, ASTNODEREC *first, ASTNODEREC *last);
ASTNODEREC *RTLCALLRENAME(ASTNODEREC *newname, ASTNODEREC *oldname, bool isfunction);
ASTNODEREC *RTLCALLWIDTHFILE(ASTNODEREC *file, ASTNODEREC *width, bool isfunction);
ASTNODEREC *RTLCALLCONSOLEVIEW(ASTNODEREC *top, ASTNODEREC *bottom);
ASTNODEREC *RTLCALLWIDTH(ASTNODEREC *columns, ASTNODEREC *rows, bool isfunction);
ASTNODEREC *RTLCALLCOLOR(ASTNODEREC *foreground, ASTNODEREC *background, bool isfunction);
ASTNODEREC *RTLCALLPAGESET(ASTNODEREC *active, ASTNODEREC *visible, bool isfunction);
ASTNODEREC *RTLCALLREADXY(ASTNODEREC *row, ASTNODEREC *column, ASTNODEREC *wantscolor);
