// The preprocessor: directives, conditional compilation and pragmas.
//
// Directive words are keywords of a namespace of their own, so they never meet the program's names.

#pragma once

#include "lex.h"

void PPSETUP();
void PPSHUTDOWN();
// After a token was made current: a "#" that starts a line is a directive.
void PPDIRECTIVEHOOK();
void PPDISPATCHDIRECTIVE();
// The rest of the line, or with `multiline` the lines to #ENDMACRO.
std::string PPBODYTEXT(bool multiline);
std::u16string PPBODYTEXTWIDE(bool multiline);
std::string PPTYPENAMEOF();
void PPCONDSETUP();
void PPCONDSHUTDOWN();
void PPCONDOPEN();
void PPCONDBRANCH();
void PPCONDCLOSE();
void PPASSERTION();
bool PPCONDVALUE();
void PPSKIPFALSEBLOCK();
void PPPRAGMASTMT();
