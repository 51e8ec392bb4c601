' A name that #undef has freed can be defined again; what had it before stays as it was.
dim shared v as integer = 5
sub show()
    print "first"; v;
end sub
type T: a as integer: end type
enum E: one = 1: end enum
dim as T old = (3)
show
#undef v
#undef show
#undef T
#undef E
dim shared v as string
v = "second"
sub show(text as string)
    print text; " "; v;
end sub
type T: b as string: end type
enum E: two = 2: end enum
dim as T fresh
fresh.b = " fresh"
show "the"
print old.a; fresh.b; one; two
#undef show
declare sub show(number as integer)     ' declared, not defined: the name is free once more
#undef show
sub show(x as double)
    dim as integer part = x
    #undef part
    dim as string part = " part"
    print x; part
end sub
show 2.5
