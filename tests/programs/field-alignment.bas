' FIELD packs a type; the C compiler checks each size too.
type A field = 1
    x as byte
    l as long
end type
type B field = 4
    x as byte
    d as double
end type
type C
    x as byte
    d as double
end type
type D
    x as byte
    inner as A
    union
        l as long
        q as longint
    end union
    arr(any) as byte
    y as byte
end type
print sizeof(A); offsetof(A, l)
print sizeof(B); offsetof(B, d)
dim as D v
v.inner.l = 77 : v.q = 1 : v.y = 9
redim v.arr(1 to 2)
print v.inner.l; v.l; v.y; ubound(v.arr)
print sizeof(C) = sizeof(double) + offsetof(C, d)

' An unnamed part may have a FIELD of its own; the type around it places it by its longest number all the same.
type E
    x as byte
    union field = 1
        type
            b as byte
            l as long
        end type
        s as short
    end union
    y as byte
end type
dim shared e as E = (1, 2, 3, 4)
print sizeof(E); offsetof(E, l); offsetof(E, y); e.x; e.b; e.l; e.y
