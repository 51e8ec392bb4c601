' Initialisers: nested ones, arrays, padding, objects, derived values in places of their base.
type PT
    x as integer
    y as short
end type
type BOX
    a as PT
    name as zstring * 6
    corners(1) as PT
    weight as single
end type
type DERIVED extends PT
    z as integer
end type
type HOLDER
    p as PT
    after as integer
end type
type ITEM
    id as integer
    declare constructor()
    declare constructor(n as integer)
end type
constructor ITEM()
    static count as integer
    count += 1
    id = -count
end constructor
constructor ITEM(n as integer)
    id = n
end constructor
function sum(p as PT = (3, 4)) as integer
    return p.x * 10 + p.y
end function
sub show(b as BOX)
    print b.a.x; b.a.y; " "; b.name; b.corners(0).x; b.corners(1).y; b.weight
end sub

dim shared fixed as BOX = ((1, 2), "abcdefgh", {(3, 4), (5, 6)}, 1.5)
dim as BOX b = ((1, 2), "ab", {(3, 4), (5, 6)}, 0.5), c
show fixed
show b
c = b : c.corners(1).y += 1
show c
print sum(); sum(type(5, 6)); sum(type<PT>(1))

dim as DERIVED d
d.x = 1 : d.y = 2 : d.z = 3
dim as HOLDER h
h.after = 9
h.p = d
print h.p.x; h.p.y; h.after
dim as PT q = d
print q.x; q.y

dim as ITEM items(3) = {10, ITEM(20)}
print items(0).id; items(1).id; items(2).id; items(3).id
dim as integer grid(1, 2) = {{1}, {2, 3, 4}}
print grid(0, 0); grid(0, 1); grid(1, 2)
dim as PT untouched
print untouched.x; untouched.y

dim shared typed as BOX = ((1, type(2)), "abc", {(3, 4), (5, type<short>(6))}, type<single>(2.5))
show typed
type FLAGS
    as ubyte first : 3, second : 5
end type
dim as FLAGS f = (type(5), type<long>(17))
print f.first; f.second

' Anonymous parts that begin with an array, in static data
type PARTS
	union
		type
			s(1) as short
			l as long
		end type
		q as longint
	end union
	z as long
end type
dim shared parts1 as PARTS = ({5, 6}, 7, 8)
print parts1.s(0); parts1.s(1); parts1.l; parts1.z
