' The object expression of a virtual call runs once, and the method sees what it returned.
type T extends object
	n as integer
	declare virtual sub m()
end type
sub T.m()
	print "m"; this.n
end sub

function f() as T ptr
	static as integer made
	static as T all(1 to 2)
	made += 1
	print "f"
	all(made).n = made
	return @all(made)
end function

f()->m()
f()->m()
