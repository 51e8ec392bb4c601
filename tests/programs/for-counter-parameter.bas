' A parameter that the caller sees counts a loop like any variable.
sub count(byref n as integer)
    for n = 1 to 3
        print n;
    next n
end sub
sub walk(byref x as double, byref p as integer ptr, byval last as integer ptr)
    for x = 1 to 0 step -.5: print x;: next
    for p = p to last: print *p;: next p
end sub
dim as integer i, a(1 to 3) = {7, 8, 9}
dim as integer ptr p = @a(1)
dim as double d
count i
walk d, p, @a(3)
print i; d; p - @a(1)
