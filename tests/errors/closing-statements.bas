' zqc: -maxerr inf
' Ends without a beginning, ways out of blocks that are not there, names behind NEXT.
loop ' error 106: LOOP without DO
next ' error 107: NEXT without FOR
wend ' error 108: WEND without WHILE
end if ' error 110: END IF without IF
end select ' error 111: END SELECT without SELECT
end with ' error 109: END WITH without WITH
end scope ' error 113: END SCOPE without SCOPE
end sub ' error 112: END SUB or FUNCTION without SUB or FUNCTION
end type ' error 33: Illegal 'END'
end namespace ' error 114: END NAMESPACE without NAMESPACE
end extern ' error 115: END EXTERN without EXTERN
endif ' error 110: END IF without IF
else ' error 117: ELSE without IF
end if
case 1 ' error 118: CASE without SELECT
exit sub ' error 253: Illegal outside a SUB block
exit for ' error 239: Illegal outside a FOR compound statement
continue do ' error 240: Illegal outside a DO compound statement
dim as integer i, j
for i = 1 to 2
	for j = 1 to 2
	next i ' error 283: FOR/NEXT variable name mismatch
next j
for j = 1 to 2
next i ' error 283: FOR/NEXT variable name mismatch
do
	i += 1
until i > 5 ' error 29: Expected 'LOOP', found 'until'
for i = 1 to 2
	exit for, for ' error 247: No outer FOR compound statement found
	exit for, do ' error 243: Expected 'FOR'
	continue select ' error 252: Expected 'DO', 'FOR' or 'WHILE'
	exit nothing ' error 251: Expected 'CONSTRUCTOR', 'DESTRUCTOR', 'DO', 'FOR', 'FUNCTION', 'OPERATOR', 'PROPERTY', 'SELECT', 'SUB' or 'WHILE'
next
sub s()
	exit function ' error 254: Illegal outside a FUNCTION block
	exit sub
end sub
function f() as integer
	exit sub ' error 253: Illegal outside a SUB block
	return 1
end function
do
	if 1 then
	loop ' error 32: Expected 'END IF'
	end if
loop
do while 1
loop until 0 ' error 17: Syntax error
select case 1
end select ' error 34: Expected 'CASE'
if 1 ' error 31: Expected 'THEN'
end if
if 1 then
else
else ' error 32: Expected 'END IF'
end if
if 1 then for k as integer = 1 to 3 ' error 13: Expected 'NEXT'
exit for ' error 239: Illegal outside a FOR compound statement
do
	while 1
 ' error 30: Expected 'WEND' (the WHILE in line 63 is open)