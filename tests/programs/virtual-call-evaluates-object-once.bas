' The object expression of a virtual call runs once, and the method sees what it returned.
type T extends object
	n as integer
	declare virtual sub m()
end type
sub T.m()
	print "m"; this.n
end sub

function f() as T ptr
	static made as integer
	made += 1
	print "f"
	dim p as T ptr = new T
	p->n = made
	return p
end function

f()->m()
f()->m()
