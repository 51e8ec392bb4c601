' Each takes the routine of its operand's type.
dim as single s = -2.25
dim as double d = -2.75
dim as longint l = -5000000000
dim as long n = -3
print abs(s); abs(d); abs(l); abs(n)
print sgn(s); sgn(d); sgn(l); sgn(n); sgn(0)
print fix(s); fix(d); frac(s); frac(d)
#macro curves(x)
print cint(tan(atn(x)) * 100); cint(atan2(x, x) * 4000); cint(asin(x) * 1000); cint(acos(x) * 1000); int(x * 5);
print cint(sin(x) * 1000); cint(cos(x) * 1000); cint(exp(x) * 1000); cint(log(x) * 1000); cint(sqr(x) * 1000); cint(x ^ x * 1000)
#endmacro
dim as single half4 = 0.5
dim as double half8 = 0.5
curves(half4)
curves(half8)
print cvl(half4); cvs(1056964608); cvlongint(d); cvd(-4609997168567123968)
print 2 ^ 10; n mod 2; l \ 3; l mod 7

' Unsigned numbers have no sign, however large.
dim as ulongint huge = 10000000000000000000ull
dim as ulong large = 3000000000ul
print sgn(huge); sgn(large); sgn(huge - huge); abs(huge); abs(large)
