' Overloads: by type, count, constness; default arguments; procedure pointers to one of them.
declare sub p overload (n as integer)
declare sub p(d as double)
declare sub p(byref s as const string)
declare sub p(a as integer, b as integer)
sub p(n as integer) : print "integer"; n : end sub
sub p(d as double) : print "double"; d : end sub
sub p(byref s as const string) : print "string "; s : end sub
sub p(a as integer, b as integer) : print "two"; a; b : end sub
sub p(a() as integer) : print "array"; ubound(a) : end sub
p 1 : p 1.5 : p "x" : p 1, 2
dim a(1 to 3) as integer : p a()
dim q as sub(as double) = @p
q(3)
dim r as sub(as integer, as integer) = procptr(p, sub(as integer, as integer))
r(4, 5)
function f(a as integer, b as integer = 2, byref c as const string = "c") as string
	return a & b & c
end function
print f(1); " "; f(1, 3); " "; f(1, , "z"); " "; f(1, 4, "q")
type fn as function(as integer) as integer
function twice(n as integer) as integer
	return n * 2
end function
function apply(g as fn, n as integer) as integer
	return g(g(n))
end function
print apply(@twice, 3)
dim table(0 to 1) as fn = { @twice, @twice }
print table(1)(21)
type Seven
	n as integer = 7
	declare operator cast() as integer
end type
operator Seven.cast() as integer : return n : end operator
sub bydefault(n as integer = Seven()) : print "default"; n : end sub
dim s as typeof(@bydefault) = @bydefault
s() : bydefault()
' @p is the one that the other type asks for.
r = cast(any ptr, 0)
print q = @p; @p = q; r <> @p
cast(sub(as double), @p)(2)
select case q
case @p : print "the one with a double"
end select
