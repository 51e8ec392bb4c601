// Calls for files, input and the console.
//
// Positions and record numbers of 8 bytes have routines of their own, and so have texts, wide texts and
// arrays. With `isfunction` the call is the result; else it was appended, with its error check.

#pragma once

#include "runtime-calls/rtl.h"

// ---- OPEN, CLOSE, SEEK, LOCK, NAME

enum OPENDEVICE : int { OPEN_FILE, OPEN_CONS, OPEN_ERR, OPEN_PIPE, OPEN_SCRN, OPEN_LPT, OPEN_COM, OPEN_QB };

ASTNODEREC *RTLCALLFILEOPEN(ASTNODEREC *name, ASTNODEREC *mode, ASTNODEREC *access, ASTNODEREC *lock, ASTNODEREC *file,
                            ASTNODEREC *length, ASTNODEREC *encoding, bool isfunction, OPENDEVICE device);
// OPEN mode, file, name, length, access, lock: the operands come as the long form has them.
ASTNODEREC *RTLCALLFILEOPENSHORT(ASTNODEREC *name, ASTNODEREC *mode, ASTNODEREC *access, ASTNODEREC *lock,
                                 ASTNODEREC *file, ASTNODEREC *length, bool isfunction);
ASTNODEREC *RTLCALLFILECLOSE(ASTNODEREC *file, bool isfunction);  // null: all files
bool        RTLCALLFILETAKESTEXT(ASTNODEREC *file);  // what PRINT # and WRITE # do not tell
bool        RTLCALLFILESEEK(ASTNODEREC *file, ASTNODEREC *position);
ASTNODEREC *RTLCALLFILETELL(ASTNODEREC *file);
bool        RTLCALLFILELOCK(bool islock, ASTNODEREC *file, ASTNODEREC *first, ASTNODEREC *last);
ASTNODEREC *RTLCALLRENAME(ASTNODEREC *newname, ASTNODEREC *oldname, bool isfunction);
ASTNODEREC *RTLCALLWIDTHFILE(ASTNODEREC *file, ASTNODEREC *width, bool isfunction);

// ---- PUT and GET. Null stands for what was left out: the position, the count of elements, the variable
// that takes the number of bytes read.

ASTNODEREC *RTLCALLFILEPUT(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *source,
                           ASTNODEREC *elements, bool isfunction);
ASTNODEREC *RTLCALLFILEPUTARRAY(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *array, bool isfunction);
ASTNODEREC *RTLCALLFILEGET(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *target, ASTNODEREC *elements,
                           ASTNODEREC *bytesread, bool isfunction);
ASTNODEREC *RTLCALLFILEGETARRAY(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *array,
                                ASTNODEREC *bytesread, bool isfunction);

// ---- INPUT

ASTNODEREC *RTLCALLFILESTRINPUT(ASTNODEREC *count, ASTNODEREC *file, int token);  // KW_INPUT or KW_WINPUT
bool        RTLCALLLINEINPUT(bool isfile, ASTNODEREC *fileorprompt, ASTNODEREC *target, ASTNODEREC *length,
                             bool question, bool newline);
bool        RTLCALLLINEINPUTWSTR(bool isfile, ASTNODEREC *fileorprompt, ASTNODEREC *target, ASTNODEREC *length,
                                 bool question, bool newline);
// One statement: its start and each item
bool        RTLCALLINPUTBEGIN(bool isfile, ASTNODEREC *fileorprompt, bool question, bool newline);
bool        RTLCALLINPUTITEM(ASTNODEREC *target);

// ---- the console

ASTNODEREC *RTLCALLCONSOLEVIEW(ASTNODEREC *top, ASTNODEREC *bottom);
ASTNODEREC *RTLCALLWIDTH(ASTNODEREC *columns, ASTNODEREC *rows, bool isfunction);
ASTNODEREC *RTLCALLCOLOR(ASTNODEREC *foreground, ASTNODEREC *background, bool isfunction);
ASTNODEREC *RTLCALLPAGESET(ASTNODEREC *active, ASTNODEREC *visible, bool isfunction);
ASTNODEREC *RTLCALLREADXY(ASTNODEREC *row, ASTNODEREC *column, ASTNODEREC *wantscolor);
