' zqc: -exx
' exit: 31
' stderr: runtime error 31 (null pointer) at line 23 of
' Checks of indexes and pointers evaluate their operand once and let what is right pass.
dim shared calls as integer
function index() as integer
	calls += 1
	return calls
end function
dim a(1 to 3, 0 to 2) as integer
a(index(), index()) = 7
print a(1, 2); calls
dim p as integer ptr = @a(1, 0)
print p[2]; *(p + 2)
dim d() as string
redim d(2 to 3) : d(3) = "d" : print d(3)
dim t as string = "kept"
on error goto refused
t = "<" + d(calls + 2) + ">"
refused: on error goto 0
print t
p = 0
print *p
print "not reached"
