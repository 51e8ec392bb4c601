' Initial values of arrays, structures and references, in all their forms.
type Point
	as integer x, y
end type
type Outer
	a as Point
	b as integer
	c(0 to 1) as integer
	s as zstring * 4
end type
type Mixed
	n as byte
	union
		i as integer
		d as double
	end union
	last as integer
end type
type Made
	n as integer
	declare constructor()
	declare constructor(n as integer)
	declare constructor(a as integer, b as integer)
end type
constructor Made() : n = -1 : end constructor
constructor Made(n as integer) : this.n = n : end constructor
constructor Made(a as integer, b as integer) : n = a * 10 + b : end constructor

dim a(1 to 3) as integer = {1, 2}
print a(1); a(2); a(3)
dim m(1, 1) as integer = {{1, 2}, {3, 4}}
print m(0, 0); m(0, 1); m(1, 0); m(1, 1)
dim e(...) as integer = {5, 6, 7}
print e(0); e(2); ubound(e)
dim e2(1 to ..., 0 to 1) as integer = {{1, 2}, {3, 4}, {5, 6}}
print ubound(e2); e2(3, 1)

dim p as Point = (1, 2), q as Point = p, r as Point = (p), t as Point = (7)
print p.x; p.y; q.y; r.y; t.x; t.y
dim o as Outer = (1, 2, 3), o2 as Outer = ((4, 5), 6, {7, 8}, "ab"), o3 as Outer = (p, 9)
print o.a.x; o.a.y; o.b; o2.a.y; o2.b; o2.c(1); o2.s; o3.a.y; o3.b
dim u as Mixed = (1, 2, 3)
print u.n; u.i; u.last
dim ps(0 to 2) as Point = {(1, 2), type<Point>(3, 4), p}
print ps(0).y; ps(1).y; ps(2).y

dim s(0 to 2) as string = {"a", "b" & "c"}
print s(0); s(1); len(s(2))
dim f(0 to 1) as string * 3 = {"abcd", "x"}
print f(0); "|"; f(1); "|"
dim made1 as Made = 5, made2 as Made = Made(1, 2), made3 as Made
print made1.n; made2.n; made3.n
dim mades(1 to 3) as Made = {5, Made(3, 4)}
print mades(1).n; mades(2).n; mades(3).n

dim byref ref as integer = a(2)
ref = 20
dim byref ref2 as integer = ref
ref2 += 1
print a(2); ref
var byref vr = p.y
vr = 30
var i = 1, d = 2.5, txt = "text", pp = @p
print p.y; i + d; txt; pp->y
dim keep as integer ptr = any, np as integer ptr = 0
print np = 0

dim shared g(0 to 1) as Point = {(1, 2), (3, 4)}
dim shared gp as Point ptr = @g(1)
sub show()
	static calls as integer = 10, table(0 to 2) as integer = {1, 2, 3}
	calls += 1 : table(2) += 1
	print calls; table(2); gp->y
end sub
show() : show()

dim shared byref atplace as boolean = *cptr(boolean ptr, &h12345678)
print hex(cast(uinteger, @atplace))
