' The right side of ANDALSO and ORELSE, and what it makes, exists only when it is evaluated.
type S
    text as string
    declare constructor(t as string)
    declare destructor()
    declare operator cast() as string
    declare operator cast() as integer
end type
constructor S(t as string)
    this.text = t
    print "+"; t;
end constructor
destructor S()
    print "-"; this.text;
end destructor
operator S.cast() as string
    return this.text
end operator
operator S.cast() as integer
    return len(this.text)
end operator
function xs(byval n as integer) as string
    print "n"; n;
    return string(n, "x")
end function
function made(t as string) as S
    return S(t)
end function

dim as integer zero = 0, one = 1
print zero andalso xs(2) = "xx"
print one andalso xs(2) = "xx"
print one orelse len(xs(3)) > 2
print zero orelse len(xs(3)) > 2
print zero andalso len(S("a").text)
print one andalso len(S("b").text) = 1
if zero andalso made("c").text = "c" then print "wrong" else print "right"
if one andalso made("d").text = "d" then print "right" else print "wrong"
print iif(one, xs(1), xs(4)) + "!"
print one + S("abc")
