' zqc: -lang zqlite
' Where blocks have no variables of their own, a declaration in a loop assigns again, and is seen behind it.
dim i as integer, n as integer
for i = 1 to 3
	dim x as integer = 5
	dim s as string = "a" + str(i)
	dim a(1 to 2) as integer = {i, i * 2}
	dim c as const integer = i * 10
	x += i : s += "!"
	n += x
next
print x; s; a(2); n; c
sub procedure()
	dim k as integer
	do while k < 2
		dim z as integer
		z += 1 : k += 1
		dim d(k) as integer
		d(k) = z
		print z; ubound(d); d(k)
	loop
	print z
end sub
procedure()
dim shared table() as integer
redim table(3)
table(3) = 4
redim preserve table(5)
print table(3); ubound(table)
option base &h1
dim counted(3) as integer
print lbound(counted)
