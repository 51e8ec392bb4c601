' A constant's text is made by the compiler, a variable's by the running program: they must agree.
#macro same(T, value)
scope
    dim as T x = value
    if str(x) <> str(cast(T, value)) then print "T"; " "; str(x); " "; str(cast(T, value))
    if wstr(x) <> wstr(cast(T, value)) then print "T"; " "; wstr(x)
end scope
#endmacro
same(double, 1e20)
same(double, 1e-5)
same(double, 0.1)
same(double, 8.2)
same(double, 1234567890123450)
same(double, 5.1e20)
same(double, 123456789.125)
same(double, 1e100)
same(single, 1e10)
same(single, 0.3)
same(single, 16777216)
same(single, 9e9)
same(single, 0.000987)
same(single, 1234560)
same(single, 999999.9)
same(boolean, true)
same(ulongint, 18446744073709551615)
same(byte, -128)
print str(1e20); " "; 1e-5; " "; 1/3; " "; 1e15; 1, 2
print 8.2; 79.99; 0.07; 0.1 + 0.2; " "; 4.35 * 100
print using "#.##"; 0.565; 1.005
dim as single far = 9e9, small = 0.000987
print 9e9!; far; 0.000987!; small; " "; "" & 9e9!; __ZQ_EVAL__(9e9!)
print using "##########.##"; far; 9e9!
write far, small
