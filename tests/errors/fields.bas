' zqc: -maxerr inf
' What fields refuse.
type T
	a : 3 as integer
	b : 0 as integer ' error 17: Syntax error
	c(2) : 3 as integer ' error 17: Syntax error
	d : 40 as long ' error 78: Invalid bitfield
	as integer e, f(4), g
	redim h as integer ' error 63: Expected array
	redim i() as integer
	j(any) as integer
	k(0 to ...) as integer ' error 77: '...' ellipsis upper bound given for array field (this is not supported)
	l(5 to 1) as integer ' error 182: Invalid array subscript
	s as string = any ' error 24: Invalid data types
	x as integer = any
	x as integer ' error 4: Duplicated definition, x
	x as integer = 5 ' error 4: Duplicated definition, x
	m% as integer ' error 17: Syntax error
	5 as integer ' error 14: Expected identifier
	p integer ' error 17: Syntax error
	q as undefined ' error 14: Expected identifier
	r as const integer ptr
	redim t() as const integer ' error 275: Dynamic arrays can't be const
	u as integer v as integer ' error 3: Expected End-of-Line
	link as T ' error 88: Recursive TYPE or UNION not allowed
end type
type L
	n as L ptr
	link as L ' error 88: Recursive TYPE or UNION not allowed
end type
type Within
	union
		link as Within ' error 88: Recursive TYPE or UNION not allowed
		x as integer
	end union
end type
type Overlay
	union
		redim a(1 to 3) as integer ' error 162: Dynamic arrays cannot be part of UNION's or nested TYPE's
		x as integer
	end union
end type
union Q
	x as integer = 5 ' error 163: Fields with constructors cannot be part of UNION's or nested TYPE's
	y as string ' error 161: Var-len strings cannot be part of UNION's or nested TYPE's
end union
dim global as integer
type R
	x as integer = global ' error 272: Local symbols can't be referenced
	y(global) as integer ' error 272: Local symbols can't be referenced
end type
type NoDefault
	x as integer
	declare constructor(n as integer)
end type
type Hidden
	x as integer
private:
	declare constructor()
	declare destructor()
end type
type Holder
	a as NoDefault ' error 183: TYPE or CLASS has no default constructor
	b as Hidden ' error 204: The default constructor has no public access
end type
