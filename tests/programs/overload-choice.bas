' The closest parameter type wins.
sub f overload (byval x as byte)
    print "byte"
end sub
sub f(byval x as long)
    print "long"
end sub
sub f(byval x as double)
    print "double"
end sub
enum COLOUR
    RED
end enum
dim as boolean b
dim as integer i
dim as ushort u
dim as COLOUR c
dim as single s
f(b)
f(i)
f(u)
f(c)
f(s)
f(1.5)
sub p overload (byval x as long ptr)
    print "long ptr"
end sub
sub p(byval x as const zstring ptr)
    print "text"
end sub
dim as long l
p(@l)
p("abc")
type COUNT
    as integer n
    declare operator cast() as integer
end type
operator COUNT.cast() as integer
    return n
end operator
sub q overload (byval x as long)
    print "long"; x
end sub
sub q(byval x as integer)
    print "integer"; x
end sub
dim as COUNT five = (5)
q(five)
' What casts to a number is built from it, not copied from an object that would have to be built first.
type BOX extends object
    as integer n
    declare constructor(n as integer)
end type
constructor BOX(n as integer)
    this.n = n
end constructor
dim as BOX boxed = five
print boxed.n; BOX(five).n
' A text is no number, and a number no text: what is made of them fits better.
type CAPTION
    as string text
    declare constructor(byref text as const string)
end type
constructor CAPTION(byref text as const string)
    this.text = text
end constructor
type AMOUNT
    as double n
    declare constructor(n as double)
    declare operator cast() as double
end type
constructor AMOUNT(n as double)
    this.n = n
end constructor
operator AMOUNT.cast() as double
    return n
end operator
sub show overload (t as CAPTION)
    print "caption "; t.text
end sub
sub show(d as double)
    print "number"; d
end sub
sub write2 overload (byref text as const zstring)
    print "text "; text
end sub
sub write2(a as AMOUNT)
    print "amount"; a.n
end sub
dim as zstring * 9 z = "zstring"
dim as wstring * 9 w = "wstring"
show "literal"
show z
show w
show 2
write2 1.5
write2 "literal"
' But a CAST may yield a single character.
dim as zstring ptr letter = @z
*letter = AMOUNT(asc("Z"))
print z
