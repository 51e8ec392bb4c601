' zqc: -lang qb -maxerr inf
' Where no variable needs a declaration, a misspelt keyword in front of another word is read as that, too.
DECALRE SUB Show (n%) ' error 42: Variable not declared, DECALRE
SBU Show (n%) ' error 42: Variable not declared, SBU
	PRINT n%
END SUB
FRO i = 1 TO 3 ' error 42: Variable not declared, FRO
	Show i
NEXT i
DIM SHAERD list(5) ' error 3: Expected End-of-Line, found 'list'
list(1) = 5
SELECT CSAE i ' error 34: Expected 'CASE', found 'CSAE'
CAES 5: PRINT list(1) ' error 42: Variable not declared, CAES
END SELECT
DO
LOPO ' error 42: Variable not declared, LOPO
10 IF i = 3 THNE 10 ' error 31: Expected 'THEN', found 'THNE'
20 end
