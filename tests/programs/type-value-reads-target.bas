' A value of a TYPE is complete before anything of it is stored, and its place is found once.
type V
    as integer x, y
    declare sub turn()
end type
sub V.turn()
    this = type<V>(-y, x)
end sub
type segment
    as V a, b
    as integer n(0 to 1)
end type
type node
    as node ptr other
    as integer value
end type

dim shared n as integer
function bump() as integer
    n += 1
    return n
end function
sub swapped(byref a as V, byref b as V)
    a = type<V>(b.y, b.x)
end sub

dim a as V = (1, 2), p as V ptr = @a
a = type<V>(a.y, a.x)
print a.x; a.y
a = type(p->y, p->x)
print a.x; a.y
*p = type(a.y, a.x + a.y)
print a.x; a.y
swapped a, a
print a.x; a.y
a.turn()
print a.x; a.y

dim s as segment = ((1, 2), (3, 4), {5, 6})
s = type<segment>(s.b, s.a, {s.n(1), s.n(0)})
s.a = type<V>(s.a.y, s.b.y)
print s.a.x; s.a.y; s.b.x; s.b.y; s.n(0); s.n(1)

dim r(0 to 3) as V
r(n) = type<V>(bump(), bump())
for i as integer = 0 to 3 : print r(i).x; r(i).y; : next
print

' the place is found through what the first value overwrites
dim as node one, two
one.other = @two
two.other = @one
*one.other->other = type<node>(0, 7)
print one.other; one.value; two.value

' texts wait, too
type names
    as zstring * 8 z
    as wstring * 8 w
    as string * 8 f
    as ubyte n
end type
dim as names t = ("one", "two", "three", 7), q = t
t = type<names>(t.w, t.z & t.f, t.w & "!", t.z[0])
print t.z; " "; t.w; " "; t.f; t.n
t = type<names>(q.f, t.z, str(bump()), t.n + n)
print t.z; " "; t.w; " "; t.f; t.n
dim as zstring ptr z = @t.z
t = type<names>("x", ucase(*z), *z + "!", len(*z))
print t.z; " "; t.w; " "; t.f; t.n
