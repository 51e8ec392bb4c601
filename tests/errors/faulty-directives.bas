' A directive without its operand ends with its line. Its report is no repeat of the line before.
#define ' error 14: Expected identifier
dim as long a
#undef ' error 14: Expected identifier
a = 1
#inclib ' error 17: Syntax error
a = 2
#ifdef ' error 14: Expected identifier
#endif
a = nosuch ' error 42: Variable not declared
#lang "nosuch" ' error 279: Invalid -lang
#if 0
it's 99999999999999999999999999999, &h and "open: skipped text is of any language
# 99999999999999999999999999999
"open
&h
#endif
' Those that stand for nothing by themselves, and a misspelling of one.
# why ' error 17: Syntax error, found 'why' (' begins a comment)
#dump ' error 17: Syntax error
#endmacro ' error 17: Syntax error
#endmarco ' error 17: Syntax error
#lokup ' error 17: Syntax error
#odmup ' error 17: Syntax error
#defien WIDTH 3 ' error 17: Syntax error
a = WIDTH
