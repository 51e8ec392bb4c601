' REDIM PRESERVE keeps every element at its indexes, whichever dimension changes.
dim a() as string, i as integer, j as integer
redim a(1 to 2, 1 to 2)
for i = 1 to 2 : for j = 1 to 2 : a(i, j) = str(i) & str(j) : next : next
redim preserve a(1 to 2, 1 to 3)
redim preserve a(1 to 3, 1 to 3)
a(3, 3) = "new"
for i = 1 to 3 : for j = 1 to 3 : print "["; a(i, j); "]"; : next : next
print
print lbound(a, 2); ubound(a, 2); ubound(a, 0)
erase a
print ubound(a, 1)

type Box
	as integer items(any)
end type
dim as Box one
with one
	redim .items(2)
	.items(1) = 7
	redim preserve .items(0 to 4)
	print ubound(.items); .items(1)
end with

' From each of 27 shapes to each other one: what has a place in both stays, and all else is new.
dim as integer wrong
for before as integer = 0 to 26
	for after as integer = 0 to 26
		dim as string b()
		redim b(before \ 9, before \ 3 mod 3, before mod 3)
		for place as integer = 0 to 26
			dim as integer x = place \ 9, y = place \ 3 mod 3, z = place mod 3
			if x <= ubound(b, 1) and y <= ubound(b, 2) and z <= ubound(b, 3) then b(x, y, z) = str(place)
		next
		redim preserve b(after \ 9, after \ 3 mod 3, after mod 3)
		for place as integer = 0 to 26
			dim as integer x = place \ 9, y = place \ 3 mod 3, z = place mod 3
			if x > ubound(b, 1) or y > ubound(b, 2) or z > ubound(b, 3) then continue for
			dim as integer stays = x <= before \ 9 and y <= before \ 3 mod 3 and z <= before mod 3
			wrong -= b(x, y, z) <> iif(stays, str(place), "")
		next
	next
next
print wrong

type Element
	as integer number
	declare constructor()
	declare destructor()
end type
dim shared as integer made
constructor Element()
	made += 1
	number = made
	print " +"; number;
end constructor
destructor Element()
	print " -"; number;
end destructor
scope
	dim as Element list(any, any)
	redim list(1 to 3, 1 to 2)
	redim preserve list(1 to 2, 1 to 1)
	redim preserve list(1 to 3, 1 to 2)
	print " end";
end scope
print
