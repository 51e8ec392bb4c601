' Each takes the routine of its operand's type.
dim as single s = -2.25
dim as double d = -2.75
dim as longint l = -5000000000
dim as long n = -3
print abs(s); abs(d); abs(l); abs(n)
print sgn(s); sgn(d); sgn(l); sgn(n); sgn(0)
print fix(s); fix(d); frac(s); frac(d)
print cint(tan(atn(d)) * 100); cint(atan2(1, 1) * 4000); cint((asin(0.5) + acos(0.5)) * 2000)
dim as single half = 0.5
print cint(tan(atn(half)) * 100); cint(atan2(half, half) * 4000); cint((asin(half) + acos(half)) * 2000)
print 2 ^ 10; n mod 2; l \ 3; l mod 7

' Unsigned numbers have no sign, however large.
dim as ulongint huge = 10000000000000000000ull
dim as ulong large = 3000000000ul
print sgn(huge); sgn(large); sgn(huge - huge); abs(huge); abs(large)
