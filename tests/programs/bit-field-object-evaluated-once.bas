' Writing bits runs the object expression once; a call that only SIZEOF sees makes nothing to destroy.
type B
	lo : 12 as ulong
	b : 1 as ulong
	declare destructor()
end type
destructor B()
	print "~"
end destructor
dim shared x as B ptr
x = new B
function g() as B ptr
	print "g"
	return x
end function
function f() as B
	print "f"
end function

x->lo = 4095
g()->b = 1
print x->b; x->lo
g()->lo = 5
print x->b; x->lo
print sizeof(f())
