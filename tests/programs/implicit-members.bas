' Types with texts and arrays are copied as a whole; a value assigned to itself keeps its contents.
type T
    a(any) as long
    s as string
    fixed(1 to 2) as string
    union
        l as long
        b as ubyte
    end union
    z as string * 5
end type
dim as T v(1)
redim (v(0).a)(1 to 3)
for i as integer = 1 to 3
    v(0).a(i) = i * 10
next
v(0).s = "text"
v(0).fixed(1) = "one"
v(0).fixed(2) = "two"
v(0).l = 258
v(0).z = "abc"
dim as integer i = 0, j = 0
v(i) = v(j)
v(1) = v(0)
v(0).s = "changed"
v(0).a(2) = 0
dim as T copy = v(1)
print ubound(copy.a); copy.a(1); copy.a(2); copy.a(3)
print copy.s; " "; copy.fixed(1); " "; copy.fixed(2); copy.l; copy.b; " "; copy.z
print v(0).s; v(0).a(1)
