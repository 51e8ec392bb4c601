' Temporaries of a part that may not run are destroyed in that part, and only when they were made.
type C
	n as integer
	declare constructor(v as integer)
	declare constructor(byref o as const C)
	declare destructor()
end type
constructor C(v as integer)
	n = v : print "+"; str(n);
end constructor
constructor C(byref o as const C)
	n = o.n + 100 : print "="; str(n);
end constructor
destructor C()
	print "-"; str(n);
end destructor
function tag(byref c1 as C) as string
	return "c" + str(c1.n)
end function

dim as integer yes = 1, no = 0
if no andalso len(tag(C(1))) > 1 then print " wrong"
if yes orelse len(tag(C(2))) > 1 then print " left"
if yes andalso len(tag(C(3))) > 1 then print " right"
print " "; iif(no, tag(C(4)), tag(C(5)))
print " "; iif(no, iif(yes, tag(C(6)), tag(C(7))), iif(yes, tag(C(8)), tag(C(9))))
print " "; iif(1, tag(C(10)), tag(C(11)))
scope
	dim c1 as C = iif(yes, C(12), C(13))
	print " "; c1.n
end scope
print
select case tag(C(14))
case tag(C(15)), tag(C(14)) : print " found"
case else : print " lost"
end select
while len(tag(C(16))) > 5 : wend
print

function either(byref first as const string, byref second as string) as string
	return iif(len(first), first, second)
end function
print either("", "second"); " "; either("first", "second")

function made(n as integer) as C
	return C(n)
end function
with iif(no, made(17), made(18))
	print " "; .n; " ";
end with
print
