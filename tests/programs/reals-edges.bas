' Reals beyond the range of integers, what is not a number, and more values at once than the processor's unit holds.

sub whole(byval s as single, byval d as double)
	print int(s) = s; fix(s) = s; frac(s) = 0; int(d) = d; fix(d) = d; frac(d) = 0
	print int(-s) = -s; fix(-s) = -s; int(-d) = -d; fix(-d) = -d
end sub
whole 3e9, 3e9
whole 1e19, 1e19
whole 2.5, -2.5

sub compare(byval x as double, byval y as double)
	print x = y; x <> y; x < y; x > y; x <= y; x >= y
	print not (x = y); not (x <> y); not (x < y); not (x > y); not (x <= y); not (x >= y)
	print iif(x = y, 1, 0); iif(x <> y, 1, 0); iif(x < y, 1, 0); iif(x > y, 1, 0); iif(x <= y, 1, 0); iif(x >= y, 1, 0)
	print iif(not (x = y), 1, 0); iif(not (x <> y), 1, 0); iif(not (x < y), 1, 0); iif(not (x > y), 1, 0); iif(not (x <= y), 1, 0); iif(not (x >= y), 1, 0)
end sub
dim zero as double, nan as double = zero / zero
compare nan, 1
compare 1, nan
compare 1, 2
compare 2, 1
compare 2, 2

dim x as double = 0.5
print using "#.############"; sin(x) / (cos(x) / (sin(x) / (cos(x) / (sin(x) / (cos(x) / (sin(x) / asin(x)))))))

' What a function needs of the unit is given back, also for arguments that are too large for it.
dim large as double = 1e20, i as long
for i = 1 to 9
	x = tan(large) * 0 + tan(0.5)
next
print using "#.############"; x

' Beyond 2 ^ 63 an angle has a sine, too.
sub turn(byval angle as double)
	dim as double s = sin(angle), c = cos(angle)
	print abs(s * s + c * c - 1) < 1e-9; tan(angle) <> 1;
end sub
turn -2 ^ 63
turn 3e19
turn 1e300
print

print using "#.#####"; exp(1); exp(-1 / zero); log(2); atn(1); acos(0.5); asin(0.5)
print exp(1 / zero) = 1 / zero

dim flags(0 to 7) as boolean
for i = 0 to 7
	flags(i) = (i and 3) * x
next
for i = 0 to 7
	print flags(i); " ";
next
print

' A literal has as many digits as it likes.
#define avogadro 602214076000000000000000.0
print avogadro; 18446744073709551616.0 = 2 ^ 64; 123456789012345678901e-3; 100000000000000000000000!
data 18446744073709551616.0, .000000000000000000000000000000000000000000000000000000000000000000000025e70
dim as double power, part
read power, part
print power = 2 ^ 64; part; 100000000000000000000000000000000000000000000000000000000000000000000000000000000# = 1e80; 00000000000000000000000000000000000000000000000000000000000000000000001.5
print -0.0; str(-0.0)

' READ gives a text what STR gives, and a number all its digits.
dim as string shown
dim as double sum, most, eightdigits
data .1 + .2, .1 + .2, 1.7976931348623157e308, 16777.217!
read shown, sum, most, eightdigits
print shown; sum = .1 + .2; most = 1.7976931348623157e308; eightdigits
