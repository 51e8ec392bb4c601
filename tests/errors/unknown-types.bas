' A type that is not known has one report, and one that cannot be used so where it is: their variables have none.
type Node
	as Nodee ptr following ' error 14: Expected identifier, found 'Nodee' (Nodee is no type here)
	as integer value
end type
function first() as Nod ptr ' error 14: Expected identifier, found 'Nod' (Nod is no type here)
	return 0
end function
sub show(n as Nod, count as integer)
	print n.value
end sub
dim as Nod a
dim b Node ' error 147: Default types or suffixes are only valid in -lang
dim as Node c
a.value = 5
print b.value; first()->value
c.following->value = 6
show("a", 1)
show(c, "x") : print c.nothing ' error 18: Element not defined, nothing
dim text as zstring ' error 28: Expected pointer
text = "x"
function cut(n as string * 5) as integer ' error 324: Fixed-length string combined with BYREF (not supported)
	n = "x"
	return len(n)
end function
function label() as string * 5 ' error 55: Fixed-len strings cannot be returned from functions
	return 5
end function
print cut("x"); label() + 1
