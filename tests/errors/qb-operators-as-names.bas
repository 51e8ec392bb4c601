' zqc: -lang qb
' In the classic dialect a word may be an operator and a name; a sign is only an operator.
DIM MOD$
MOD$ = "x"
CONST / = 5                 ' error 14: Expected identifier
COMMON SHARED /block/ A()   ' error 14: Expected identifier
SUB < (X)                   ' error 14: Expected identifier
END SUB
PRINT MOD$; 7 MOD 4 / 2
dim shared refused(1 to 2, 1 to ...) as integer = {{1, 2}, {3, 4}} ' error 146: Only valid in -lang
print refused(2, 2)
