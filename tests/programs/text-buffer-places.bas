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

' So are those of a dynamic array in a record.
type List
	names(any) as string * 4
	codes(any) as zstring * 5
	wides(any) as wstring * 5
	texts(any) as string
end type
dim l as List, lists(any) as List, p as List ptr = @l
redim l.names(1), l.codes(1), l.wides(1), l.texts(1), lists(0)
l.names(0) = "Christopher" : p->codes(0) = "Christopher" : l.wides(slot(0)) = "Christopher"
print l.names(0); "|"; l.names(1); "|"; l.codes(0); "|"; l.codes(1); "|"; l.wides(0); "|"; l.wides(1); "|"
print len(l.names(0)); sizeof(l.names(0)); sizeof(l.codes(0)); sizeof(l.wides(0)) \ sizeof(wstring)
lset l.names(1), "x" : rset p->names(0), "y" : swap l.names(0), l.codes(0)
l.texts(1) = "text" : lset l.texts(1), "z"
print l.names(0); "|"; l.names(1); "|"; l.codes(0); "|"; l.texts(1); "|"
redim (lists(0).names)(1)
with lists(0)
	.names(0) = mkl(7) : .names(0) += "Christopher" : renumber .names(0)
	print .names(0); "|"; .names(1); "|"
end with

const file = "zq-places.tmp"
open file for binary as #1
put #1, , l.names(1) : put #1, , l.names(1) : print lof(1);
get #1, 2, l.names(0) : print l.names(0); "|"
close #1 : kill file

' A reference to a STRING * n is a STRING * n.
dim two(1) as string * 4
var byref start = two(0)
two(1) = "last" : start = "Christopher"
print two(0); " "; two(1); len(start); sizeof(start)
