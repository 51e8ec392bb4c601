' A temporary in the element count dies once; elements are constructed in order and destroyed backwards.
type S
	n as integer
	declare constructor(v as integer)
	declare destructor()
end type
constructor S(v as integer)
	n = v
end constructor
destructor S()
	print "~"
end destructor
function g(byref x as S) as integer
	return x.n
end function

type T
	id as integer
	declare constructor()
	declare destructor()
end type
dim shared made as integer
constructor T()
	made += 1
	id = made
	print "+"; id
end constructor
destructor T()
	print "-"; id
end destructor

dim p as T ptr = new T[g(S(3))]
print p[2].id
delete[] p
p = 0
delete[] p
delete p
print "end"
