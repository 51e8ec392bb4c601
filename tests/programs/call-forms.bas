' Calls in all forms, and a result set by name in a later overload.
sub f(a as integer, b as integer = 9) : print a * 100 + b; : end sub
f 1, 2 : f(3, 4) : f (5), 6 : f((7), 8) : f 1 : f(2)
print
f (1) + 2, 3 : f ((1), (2)) : f (byval 5)
print
function g overload (a as integer) as integer : g = 1 : end function
function g(a as string) as integer : g = 2 : end function
print g(0); g("")
sub h(a as integer = 1, b as integer = 2, c as integer = 3) : print a; b; c : end sub
h : h() : h , 5 : h 4, , 6 : h(, , 7)
sub arrays(a() as integer, n as integer) : print ubound(a) + n : end sub
dim list(1 to 4) as integer
arrays list(), 1
arrays(list(), 2)
dim p as sub(as integer, as integer) = @f
p(1, 1) : print
type T
	n as integer
	declare function add(k as integer) byref as T
	declare sub show()
end type
function T.add(k as integer) byref as T
	n += k : return this
end function
sub T.show() : print n : end sub
dim o as T
o.add(1).add(2).show()
o.add 5
o.show
(@o)->add(1).show()
dim q as T ptr = @o
q->show : q[0].show()
type U
	a(2) as integer
	declare function at(i as integer) as integer ptr
	declare property last() as integer ptr
end type
function U.at(i as integer) as integer ptr : return @a(i) : end function
property U.last() as integer ptr : return @a(2) : end property
dim u1 as U
*u1.at(0) = 5
*(@u1)->at(1) += 6
*u1.last = 7
print u1.a(0); u1.a(1); u1.a(2)
