' Assignments: operators, LET() of several variables, results by reference, references to fields.
type Point
	as integer x, y, z
end type
dim as integer a = 7, b, c
a += 1 : b + = 2 : c -= 3 : print a; b; c
a \= 2 : a *= 5 : a mod= 6 : a shl= 3 : a or= 1 : a xor= 3 : print a
a shr= 1 : a and= 12 : a eqv= 3 : a imp= 1 : print a
dim d as double = 2 : d ^= 3 : d /= 4 : print d
dim s as string = "a" : s += "b" : s &= 5 : print s
dim t as boolean = true : t = t andalso false : print t
a => 5 : print a

dim p as Point = (1, 2, 3)
let(a, , c) = p : print a; b; c
let(a, b) => type<Point>(7, 8, 9) : print a; b
function make() as Point
	return type(4, 5, 6)
end function
let(, b, c) = make() : print b; c

dim shared values(0 to 3) as integer
function at(i as integer) byref as integer
	return values(i)
end function
(at(1)) = 5 : at(1) += 2 : (at(2)) = at(1) * 2
print values(1); values(2)
dim r as Point ptr = @p
r->x = 9 : (*r).y = 8 : r[0].z = 7
print p.x; p.y; p.z
*cptr(integer ptr, r) = 3 : print p.x
swap p.x, p.y : print p.x; p.y
with p
	.x = 1 : .y += .x
	with *r
		.z = .x + .y
		print .z
	end with
	print .x; .y; .z
end with
dim text as zstring * 6 = "hello", z as zstring ptr = @text
(*z)[0] = asc("J") : print *z
text[1] = asc("E") : print text
mid(text, 3, 2) = "LL" : print text
type Tag
	as zstring * 4 text
end type
dim tagged as Tag = ("abc"), q as Tag ptr = @tagged
(*q).text[1] = asc("B") : print (*q).text; (tagged).text[2]
