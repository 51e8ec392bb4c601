' A type that is not known has its report where it is written, not where its variables are used.
type Node
	as Nodee ptr following ' error 14: Expected identifier, found 'Nodee'
	as integer value
end type
function first() as Nod ptr ' error 14: Expected identifier, found 'Nod'
	return 0
end function
sub show(n as Nod, count as integer) ' error 59: Illegal specification, at parameter 1 (n) of show()
	print n.value
end sub
dim as Nod a ' error 14: Expected identifier, found 'Nod'
dim b Node ' error 147: Default types or suffixes are only valid in -lang
dim as Node c
a.value = 5
print b.value; first()->value
c.following->value = 6
show("a", 1)
show(c, "x") : print c.nothing ' error 18: Element not defined, nothing
