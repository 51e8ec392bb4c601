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
