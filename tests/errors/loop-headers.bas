' zqc: -maxerr inf
dim as integer i, a(3)
dim s as string
dim z as zstring * 5
dim b as boolean
dim c as const integer = 1
for ' error 14: Expected identifier
next
for x = 1 to 2 ' error 42: Variable not declared, x (for x as integer = ... declares a new one)
next
for s = "a" to "b" ' error 52: Expected scalar counter
next
for z = 1 to 2 ' error 52: Expected scalar counter
next
for b = 0 to 1 ' error 20: Type mismatch
next
for c = 0 to 1 ' error 119: Cannot modify a constant
next
for a(1) = 0 to 1 ' error 52: Expected scalar counter
next
for i = 1 step 2 ' error 12: Expected 'TO'
next
for i = "a" to 5 ' error 198: Missing overloaded operator: let (val(...) makes a number of a text)
next
for i = 1 2 ' error 12: Expected 'TO'
next
for i 1 to 2 ' error 10: Expected '='
next
for i = to 2 ' error 9: Expected expression
next
for u as ubyte = 0 to 255 ' warning 45(1): FOR counter variable is unable to exceed limit value
next
for u as ubyte = 5 to 0 step -1 ' warning 45(1): FOR counter variable is unable to exceed limit value
next
type T
	n as integer
end type
for t1 as T = (1) to (2) ' error 24: Invalid data types
next ' error 198: Missing overloaded operator: step
for x1 as integer = 1 to 2 : for x2 as integer = 1 to 2
next x1, x2 ' error 283: FOR/NEXT variable name mismatch
while ' error 9: Expected expression
wend
do while i
loop until i ' error 17: Syntax error
do until i
loop while ' error 17: Syntax error
type counted
	n as integer
	declare sub count()
end type
sub counted.count()
	for n = 1 to 3 ' error 52: Expected scalar counter
	next n
end sub
sub counters(byref k as const integer, byref whole as counted)
	for k = 1 to 2 ' error 119: Cannot modify a constant
	next k
	for whole = whole to whole ' error 52: Expected scalar counter
	next
	for whole.n = 1 to 2 ' error 52: Expected scalar counter
	next
end sub
