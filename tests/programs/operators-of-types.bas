' Operators of a type: members, globals, conversions, allocation.
type V
	as integer x, y
	declare constructor()
	declare constructor(x as integer, y as integer)
	declare constructor(byref s as const string)
	declare operator let(n as integer)
	declare operator +=(byref r as const V)
	declare operator -=(n as integer)
	declare operator cast() as string
	declare operator cast() as integer
	declare operator [](i as integer) byref as integer
	declare operator @() as integer ptr
end type
constructor V() : end constructor
constructor V(x as integer, y as integer)
	this.x = x : this.y = y
end constructor
constructor V(byref s as const string)
	x = len(s) : y = -len(s)
end constructor
operator V.let(n as integer)
	x = n : y = n
end operator
operator V.+=(byref r as const V)
	x += r.x : y += r.y
end operator
operator V.-=(n as integer)
	x -= n : y -= n
end operator
operator V.cast() as string
	return "(" & x & "," & y & ")"
end operator
operator V.cast() as integer
	return x * 100 + y
end operator
operator V.[](i as integer) byref as integer
	if i = 0 then return x
	return y
end operator
operator V.@() as integer ptr
	return @x
end operator
operator +(byref a as const V, byref b as const V) as V
	return V(a.x + b.x, a.y + b.y)
end operator
operator -(byref a as const V) as V
	return V(-a.x, -a.y)
end operator
operator *(byref a as const V, n as integer) as V
	operator = V(a.x * n, a.y * n)
end operator
operator =(byref a as const V, byref b as const V) as integer
	return a.x = b.x andalso a.y = b.y
end operator
operator <(byref a as const V, byref b as const V) as integer
	return a.x < b.x
end operator
operator abs(byref a as const V) as integer
	return abs(a.x) + abs(a.y)
end operator
operator len(byref a as const V) as integer
	return 2
end operator
operator not(byref a as const V) as V
	return V(a.y, a.x)
end operator

dim a as V = V(1, 2), b as V = "abc", c as V
print a; b; c
c = 7 : print c
c += a : print c
c -= 1 : print c
print a + b; -a; a * 3
print a = a; a = b; a < b
print abs(b); len(a)
a[0] = 5 : a[1] += 3 : print a; a[0]
dim p as integer ptr = @a
print *p
dim n as integer = a
print n
print str(a) & "!"
print not a
print (a + b) * 2
dim s as string = a
print s

' What a derived type inherits, behind constant parameters, too
type part extends object
    n as integer
end type
type special extends part
    m as integer
end type
operator = (byref a as const part, byref b as const part) as integer
    return a.n = b.n
end operator
dim as special x, y
print x = y;
y.n = 1
print x = y

' An operator that takes no constant BYREF gets a copy of it.
type tally
    n as integer
end type
operator + (byref a as tally, byref b as tally) as integer
    a.n += 1
    b.n += 1
    return a.n + b.n
end operator
dim as tally t = (1)
dim as const tally five = (5)
print t + five; five + t; t.n; five.n
