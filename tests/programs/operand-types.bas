' Every operand stands in a variable, so nothing is computed by the compiler.
dim as ubyte ub = 200, zero = 0
dim as ulongint big = 18446744073709551615ull, two = 2
dim as boolean yes = true
dim as long l256 = 256
dim as double half = 0.5, d0 = 0, nan = 0, one = 1
nan = nan / d0
print ub + zero
print big \ two; big mod 10; big shr 63
print big > two
print not yes
print cbool(l256); cbool(half)
print nan <> nan; not (nan < one); nan = nan
dim as double r(1 to 5) = { 0.5, 1.5, 2.5, -0.5, -1.5 }
for i as integer = 1 to 5
    print clng(r(i)); clngint(r(i));
next
print
dim as single s = 3.5
print cint(s); cubyte(s)
dim as ulongint top = 9223372036854775808ull
print abs(top) > 5.0; cdbl(abs(top)) = top
dim as longint wide = 5
dim as ulong count = 11
print sgn(wide) - count; sgn(5ll) - count
