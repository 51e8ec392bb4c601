' zqc: -maxerr inf
' Ends, comments and braces as other languages have them: one report each, and the blocks still match.
dim shared as integer n
while n < 5
	n += 1
end while ' error 33: Illegal 'END', found 'end' (a WHILE ends with WEND)
for i as integer = 1 to 3
	do
		n += i
	wend ' error 29: Expected 'LOOP'
end for ' error 33: Illegal 'END', found 'end' (a FOR ends with NEXT)
if n > 3 then // why ' error 3: Expected End-of-Line
	n = 0
end if
if n > 3 then # why ' error 3: Expected End-of-Line
	n = 0
end if
if n = 0 then { ' error 3: Expected End-of-Line
	n = 1
else
	n = 2
end if
for i as integer = 1 to 3: print i n: next ' error 3: Expected End-of-Line
n = n > 2 ? 1 : 2 ' error 3: Expected End-of-Line
if n then print n n else n = 3 ' error 3: Expected End-of-Line
if n then print n
elseif n = 3 then ' error 116: ELSEIF without IF
	print 3
else
	print 4
end if
string text = "x" ' error 6: Expected '(', found 'text' (dim text as string declares it)
print text
enum Colour { red, green } ' error 17: Syntax error, found '{'
print red


type Cell
	declare constructor(value as integer)
	as integer value
end type
type Counter
	as integer count
	sub reset() ' error 19: Expected 'END TYPE' or 'END UNION'
		count = 0
	end sub
	function isempty() as boolean
		return this.count = 0
	end function
end type
sub unended()
	n += 1
constructor Cell(value as integer) ' error 61: Illegal inside functions (the SUB in line 51 is open)
	this.value = value
end constructor
struct Place ' error 42: Variable not declared, struct (struct is TYPE here)
	as integer x, y
end struct
dim as Place where
where.x = 5

' Signs: each where it often stands.
dim as integer marks(3), total
if n == 3 then print n ' error 9: Expected expression, found '=' (one = is enough)
while n != 3 : wend ' error 3: Expected End-of-Line, found '!' (<> means not equal)
print iif(n > 1 && n < 3, 1, 2) ' error 9: Expected expression, found '&' (ANDALSO joins conditions,
total = (n = 1 || n = 3) ' error 7: Expected ')', found '|' (ORELSE joins conditions)
print marks(1) % 2 ' error 3: Expected End-of-Line, found '%' (MOD gives the remainder)
total = 5%2 ' error 3: Expected End-of-Line, found '2' (MOD gives the remainder)
print 1 + n ** 2 ' error 28: Expected pointer, found ''' (^ raises to a power)
marks(1)++ ' error 10: Expected '=', found '+' (n += 1 adds 1)
if n then n-- ' error 10: Expected '=', found '-' (n -= 1 subtracts 1)
// why ' error 3: Expected End-of-Line, found '/' (' begins a comment)
total = 3 // why ' error 9: Expected expression, found '/' (' begins a comment, \ divides whole numbers)
total = 3 # why ' error 3: Expected End-of-Line, found '#' (' begins a comment)
dim list1[10] as integer ' error 147: Default types or suffixes are only valid in -lang deprecated or zqlite or qb, found '[' (an array takes a(10), not a[10])
dim as integer list2[10] ' error 3: Expected End-of-Line, found '[' (an array takes a(10), not a[10])
dim list3() as integer = {1, 2, 3} ' error 75: Var-len arrays cannot be initialized, before '{' (DIM a(...) takes its size from the values)
if n > 1 { ' error 31: Expected 'THEN', found '{' (THEN begins the block, END IF ends it)
	n = 1
elseif n > 0: ' error 31: Expected 'THEN', found ':' (THEN begins the block, END IF ends it)
	n = 2
else if n = 0 then ' warning 32(1): 'IF' statement found directly after multi-line 'ELSE' (ELSEIF is one word, ELSE IF takes an END IF of its own)
	n = 3
end if
end if
if n then
	n = 1
else if n = 0 then print n ' warning 32(1): 'IF' statement found directly after multi-line 'ELSE'
end if

' ELSE in place of CASE ELSE; but behind a SELECT without an end it is that of the IF.
select case n
case 1
	dim as integer found = 1
else ' error 117: ELSE without IF, found 'else' (a SELECT takes CASE ELSE)
	dim as integer found = 2
end select
if n then
	select case n
	case 1
		n = 2
	else ' error 117: ELSE without IF, found 'else' (a SELECT takes CASE ELSE)
		n = 3
	end select
	select case n
	case 1
		n = 2
else ' error 35: Expected 'END SELECT', found 'else' (the SELECT in line 106 is open)
	n = 4
end if

' Words, and what they are called here
if n = 1 then
	n = 2
elif n = 2 then ' error 42: Variable not declared, elif (elif is ELSEIF here)
	n = 3
elsif n = 3 then ' error 42: Variable not declared, elsif (elsif is ELSEIF here)
	n = 4
end if
fresh = 5 ' error 42: Variable not declared, fresh (var fresh = ... declares a new one)
do
	inner = 5 ' error 42: Variable not declared, inner (var inner = ... declares a new one for this block)
loop
for turn = 1 to 3 ' error 42: Variable not declared, turn (for turn as integer = ... declares a new one)
next
for part = 0 to 1 step 0.25 ' error 42: Variable not declared, part (for part as double = ... declares a new one)
next
for each cell in cells ' error 42: Variable not declared, each (each is i as integer = lbound(a) to ubound(a) here)
next
int amount = 3 ' error 6: Expected '(', found 'amount' (dim amount as integer declares it)
float share = 3 ' error 42: Variable not declared, float (dim share as single declares it)
dim integer rest ' error 4: Duplicated definition, found 'integer' (the type stands behind: rest as integer)
let later = 5 ' error 146: Only valid in -lang deprecated or zqlite or qb, found 'let' (VAR declares a new variable)
let n = 5 ' error 146: Only valid in -lang deprecated or zqlite or qb, found 'let' (LET is left out here)
println("a") ' error 42: Variable not declared, println (println is PRINT here)
do
	if n = 3 then continue ' error 252: Expected 'DO', 'FOR' or 'WHILE', found ''' (as in CONTINUE FOR)
	break ' error 42: Variable not declared, break (break is EXIT FOR, DO, WHILE or SELECT here)
loop
dim as any ptr place2 = null ' error 42: Variable not declared, null (null is 0 or "" here)
print nil __ZQ_EVAL__(1 +) ' error 42: Variable not declared, nil (nil is 0 or "" here)
import "shapes" ' error 3: Expected End-of-Line, found 'import' (import is #INCLUDE here)
class Shape ' error 3: Expected End-of-Line, found 'class' (class is TYPE here)
end class
print sqrt(n) ' error 42: Variable not declared, sqrt (sqrt is SQR here)
print min(n, 5) ' error 42: Variable not declared, min (min is iif(a < b, a, b) here)
if n > 3 then #1, "lost" ' error 3: Expected End-of-Line, found '#'
