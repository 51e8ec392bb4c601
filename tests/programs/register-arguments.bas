' targets: linux-x86 win32
' Arguments in registers, and reals that calls return, amid expressions.

type block
	a(0 to 5) as long
end type

function g __fastcall (byval p as long, byval q as long) as long
	return p * 100 + q
end function
function four __fastcall (byval p as long, byval q as long, byval r as long, byval s as long) as long
	return p * 1000 + q * 100 + r * 10 + s
end function
function large __fastcall (byval p as long, byval q as long) as block
	dim b as block
	b.a(0) = p
	b.a(5) = q
	return b
end function

function hs(byval x as single) as single
	return x
end function
function hd(byval x as double) as double
	return x
end function

dim n as long = 5, i as long = 1
print g(17 \ n, 9); g(g(1, 2), g(3, 4)); g(n, g(n mod 3, n))
print four(1, 2, 3, 4); four(four(0, 0, 0, 1), four(0, 0, 0, 2), four(0, 0, 0, 3), 17 \ n)
dim b as block = large(n, 17 \ n)
print b.a(0); b.a(5); large(g(0, 7), n).a(0)

print cdbl(hs(4)) - hd(1); hs(hd(hs(2.5))) * hd(4) - hs(1)
print using "#.######"; atan2(1.0, i); atan2(hd(1), hs(1))
dim function_ as function(byval as double) as double = @hd
print function_(3) / function_(2) + hs(0.25)
hd(1)
hs(1)
