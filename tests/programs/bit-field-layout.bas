' Bit-fields share units and paddings as gcc lays them out; a type that has some keeps its alignment.
type A
    x as byte
    s : 4 as short
end type
type B
    x as byte
    l : 4 as long
end type
type C
    x as long
    q : 4 as long
end type
type BITS
    a : 3 as ulong
    b : 5 as ulong
end type
type OUTER
    x as byte
    y as BITS
end type
print sizeof(A); sizeof(B); sizeof(C); sizeof(OUTER)
dim as OUTER o
o.y.a = 5
o.y.b = 17
o.x = -1
print o.x; o.y.a; o.y.b
dim as B v
v.x = -2
v.l = 7
print v.x; v.l

' A value for each field, also for bits that lie behind another field in one word.
type D
    x as byte
    l : 20 as long
    m : 3 as long
    y as short
end type
sub init(byval from as byte)
    dim as D v(1) = {(from, 1000000, 5, -7), (from + 1, 2)}
    for i as integer = 0 to 1
        print v(i).x; v(i).l; v(i).m; v(i).y
    next
end sub
init -3

' What the list leaves out is 0, also behind a union's shorter member.
type F
    union
        x as byte
        y as long
    end union
    a : 12 as integer
    b : 5 as integer
end type
dim as ulong memory(3) = {-1, -1, -1, -1}
dim as F ptr p = new(@memory(0)) F(1, 2)
print p->y; p->a; p->b

' Windows' compilers leave that padding free.
#pragma msbitfields
type E
    x as byte
    s : 4 as short
end type
print sizeof(E)
