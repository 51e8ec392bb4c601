' targets: linux-x86_64 linux-x86
' Behind longjmp, the variables that nobody has changed are what they were: their room is not used again in between.
extern "C"
declare function setjmp alias "_setjmp" (byval buffer as any ptr) as long
declare sub longjmp(byval buffer as any ptr, byval value as long)
end extern
dim shared buffer(0 to 63) as longint
function seed(byval n as long) as longint
    return vallng(str(n * n))
end function
sub jump(byval n as longint)
    longjmp(@buffer(0), n)
end sub
function work(byval n as long) as longint
    dim as longint a = seed(n), b = seed(n + 1), c = seed(n + 2), d = seed(n + 3), e = seed(n + 4), f = seed(n + 5)
    dim as longint g = seed(n + 6), h = seed(n + 7)
    if setjmp(@buffer(0)) = 0 then
        dim as longint i = seed(n + 8), j = seed(n + 9), k = seed(n + 10), l = seed(n + 11), m = seed(n + 12)
        dim as longint o = seed(n + 13), p = seed(n + 14), q = seed(n + 15), r = seed(n + 16), s = seed(n + 17)
        jump(i + j + k + l + m + o + p + q + r + s)
        return 0
    end if
    return a + 10 * b + 100 * c + 1000 * d + 10000 * e + 100000 * f + 1000000 * g + 10000000 * h
end function
print work(1)
