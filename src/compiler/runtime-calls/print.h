// Calls for PRINT, LPRINT, WRITE and PRINT USING.
//
// Every item is one call: its routine goes by the item's type, and a mask says what followed the item.

#pragma once

#include "runtime-calls/rtl.h"

// What follows an item
enum PRINTEND : int { PRINT_GOON, PRINT_NEWLINE, PRINT_ZONE };

// Without an item only what follows it is printed.
bool RTLCALLPRINT(ASTNODEREC *file, ASTNODEREC *item, PRINTEND end, bool printer = false);
bool RTLCALLWRITE(ASTNODEREC *file, ASTNODEREC *item, PRINTEND end);
bool RTLCALLPRINTTABSPC(ASTNODEREC *file, ASTNODEREC *value, bool istab, bool printer = false);
bool RTLCALLPRINTUSINGINIT(ASTNODEREC *format, bool printer = false);
bool RTLCALLPRINTUSING(ASTNODEREC *file, ASTNODEREC *item, PRINTEND end, bool printer = false);
// A terminal gets the items of a PRINT USING together. This shows it those so far.
void RTLCALLPRINTUSINGSHOW();
bool RTLCALLPRINTUSINGEND(ASTNODEREC *file, bool printer = false);
ASTNODEREC *RTLCALLWIDTHDEV(ASTNODEREC *device, ASTNODEREC *width, bool isfunction);

// Run when a routine that prints to a printer is called.
bool RTLADDPRINTERLIBS(SYMBOLREC *proc = nullptr);
