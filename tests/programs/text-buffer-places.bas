' A text buffer that is reached through a call keeps its length: nothing is written behind it.
dim shared first as integer
function slot(n as integer) as integer
	return n
end function
sub renumber(byref s as string)
	s = "123456789" : first = 1
end sub

type Entry
	f as string * 3
	z as zstring * 4
	w as wstring * 4
	last as zstring * 4
end type

dim names(1) as string * 4, e(1) as Entry
names(1) = "next"
renumber names(first)
print names(0); " "; names(1)

e(1).last = "end"
e(slot(1)).f += "abcdef"
e(slot(1)).z += "abcdef"
e(slot(1)).w += "abcdef"
renumber e(slot(0)).f
swap e(slot(0)).f, e(slot(1)).z
print e(1).f; " "; e(1).z; " "; e(1).w; " "; e(1).last; " "; e(0).f

' Elements of an array that is passed whole are as long as where it was declared.
sub shout(words() as zstring * 4)
	words(1) += "!!!"
end sub
dim words(1) as zstring * 4 = {"you", "hi"}
shout words()
print words(0); " "; words(1)
