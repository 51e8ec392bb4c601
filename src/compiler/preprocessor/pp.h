// The preprocessor: directives and conditional compilation.
//
// Directive words are keywords of a namespace of their own, so they never meet the program's names.

#pragma once

#include "lexer/lex.h"

// The words behind "#". They share their numbers with keywords, but the two never meet.
enum PPKEYWORD : int {
    PPKW_IF = 266, PPKW_IFDEF, PPKW_IFNDEF, PPKW_ELSE, PPKW_ELSEIF, PPKW_ENDIF, PPKW_DEFINE, PPKW_UNDEF,
    PPKW_MACRO, PPKW_ENDMACRO, PPKW_INCLUDE, PPKW_INCLIB, PPKW_LIBPATH, PPKW_PRAGMA, PPKW_PRINT, PPKW_ERROR,
    PPKW_LINE, PPKW_LANG, PPKW_ASSERT, PPKW_CMDLINE, PPKW_DUMP, PPKW_ODUMP, PPKW_LOOKUP
};

// Takes the options that a source gives with #CMDLINE: the driver's, as for its own command line.
extern void (*PPAPPLYOPTIONS)(std::string_view options);

void PPSETUP();
void PPSHUTDOWN();
// After a "#" was made current: one that starts a line is a directive.
void PPDIRECTIVEHOOK();

bool PPISSKIPPING();
int  PPCONDDEPTH();  // open #IFs: a file must end as it began
void PPENDFILE(int depth);  // reports conditions that a file leaves open; `depth`: when it began

// What belongs to the whole module stands inside a block or procedure.
void PPPOSTBLOCKERROR(std::string_view detail = {});
