' Objects by value, as results and in arrays: every copy goes through the constructor, every one ends.
dim shared live as integer
type Obj
	n as integer
	s as string
	declare constructor()
	declare constructor(n as integer)
	declare constructor(byref o as const Obj)
	declare operator let(byref o as const Obj)
	declare destructor()
end type
constructor Obj() : live += 1 : end constructor
constructor Obj(n as integer) : this.n = n : s = str(n) : live += 1 : end constructor
constructor Obj(byref o as const Obj) : n = o.n + 100 : s = o.s & "c" : live += 1 : end constructor
operator Obj.let(byref o as const Obj) : n = o.n + 1000 : s = o.s & "=" : end operator
destructor Obj() : live -= 1 : end destructor
function byvalue(byval o as Obj) as integer
	o.n += 1 : return o.n
end function
function result(n as integer) as Obj
	return Obj(n)
end function
function named(n as integer) as Obj
	named = Obj(n)
end function
function pass(byref o as Obj) as Obj
	return o
end function
type Member
	s as string
	declare constructor()
	declare destructor()
end type
constructor Member() : print "+"; : end constructor
destructor Member() : print "-"; s; : end destructor
type Holder
	a as Member
	b(1 to 2) as Member
	n as integer = 5
	t as string = "t" & 1
end type

scope
	dim a as Obj = 1, b as Obj = a, c as Obj
	c = a
	print a.n; b.n; c.n; " "; b.s; " "; c.s
	print byvalue(a); byvalue(5); a.n
	print result(3).n; named(4).n; pass(a).n
	dim list(1 to 3) as Obj = {1, a}
	print list(1).n; list(2).n; list(3).n
	dim p as Obj ptr = new Obj(9), q as Obj ptr = new Obj[3]
	print p->n; q[2].n; live
	delete p : delete[] q
	c = result(7) : print c.n
	redim d(1 to 2) as Obj
	d(1) = 5 : redim preserve d(1 to 4) : print d(1).n; live
	erase d : print live
end scope
print live
scope
	dim o as Holder
	o.a.s = "x" : o.b(2).s = "y"
	print o.n; o.t
	dim p as Holder = o
	print p.b(2).s; p.n
end scope
print
