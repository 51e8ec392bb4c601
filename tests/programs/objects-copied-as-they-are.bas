' An object whose type has constructors, but none that takes such an object, is copied as it is: its bytes
' go over, and neither its CAST nor a constructor for its base makes another value of it.
type Fraction
	declare constructor(n as integer, d as integer = 1)
	declare operator cast() as double
	as integer n, d
end type
constructor Fraction(n as integer, d as integer = 1) : this.n = n : this.d = d : end constructor
operator Fraction.cast() as double : return n / d : end operator
sub show(byref f as const Fraction)
	print str(f.n) & "/" & f.d & " ";
end sub
function same(f as Fraction) as Fraction
	return f
end function

type Flat
	declare constructor()
	declare constructor(x as integer, y as integer)
	as integer x, y
end type
constructor Flat() : end constructor
constructor Flat(x as integer, y as integer) : this.x = x : this.y = y : end constructor
type Solid extends Flat
	declare constructor()
	declare constructor(byref f as Flat)
	as integer z
end type
constructor Solid() : end constructor
constructor Solid(byref f as Flat) : base(f) : z = -1 : end constructor
type Moving extends Solid
	as integer t = 9
end type
sub shows(s as Solid)
	print s.x; s.y; s.z; " ";
end sub
function sames(byref s as Solid) as Solid
	return s
end function

type Counted
	declare constructor(n as integer, m as integer = 0)
	declare constructor(byref f as Flat)
	declare destructor()
	declare operator cast() as integer
	as integer n, m
end type
dim shared ended as integer
constructor Counted(n as integer, m as integer = 0) : this.n = n : this.m = m : end constructor
constructor Counted(byref f as Flat) : end constructor
destructor Counted() : ended += 1 : end destructor
operator Counted.cast() as integer : return n : end operator
function sum(c as Counted) as integer
	return c.n + c.m
end function

dim k as integer = 1
scope
	dim a as Fraction = Fraction(3, 4), b as Fraction = a, e(1) as Fraction = {a, a}
	var c = a, d = new Fraction(a)
	show b : show c : show *d : show e(0) : show e(1) : show same(a) : show Fraction(a) : show type<Fraction>(a)
	show iif(k, a, b) : show iif(k, Fraction(5, 6), a) : show iif(k = 0, Fraction(5, 6), a)
	print
	delete d
end scope
scope
	dim p as Solid, t as Moving
	p.x = 1 : p.y = 2 : p.z = 3
	t.x = 4 : t.y = 5 : t.z = 6
	dim q as Solid = p, u as Solid = t, v(1) as Solid = {p, t}, w as Solid = Flat(7, 8)
	var r = p, s = new Solid(t)
	shows q : shows u : shows v(0) : shows v(1) : shows w : shows r : shows *s : shows sames(t)
	shows Solid(p) : shows iif(k, p, q)
	print
	delete s
end scope
scope
	dim a as Counted = Counted(1, 2), b as Counted = Counted(a)
	print b.m; ended; sum(a); sum(Counted(a)); ended; (@Counted(a))->m; Counted(a).m + 1
end scope
print ended

type Started
	declare constructor()
	as integer n
end type
constructor Started() : n = 1 : end constructor
type Continued extends Started
	declare constructor(byref s as Started)
end type
constructor Continued(byref s as Started) : base(s) : end constructor
scope
	dim a as Started
	a.n = 2
	dim b as Started = Started(a), c as Started ptr = new Started(a)
	print b.n; c->n; Continued(a).n; Started().n
	delete c
end scope
