' stdin: 4
' stdin: 4, 5, 6
' stdin: 3
' A procedure that finds INPUT's variable may have an INPUT of its own.
const f = "zq-within.tmp", g = "zq-within-too.tmp"
dim shared a(9) as integer, s(9) as string * 5, n as integer, m as integer
function fromfile() as integer
	dim i as integer
	input #2, i
	return i
end function
function fromkeyboard() as integer
	dim i as integer
	input "", i
	return i
end function

open f for output as #1 : print #1, "10, text, 20, 30" : print #1, "40" : close #1
open g for output as #1 : print #1, "1, 3, 2" : close #1
open f for input as #1 : open g for input as #2
input #1, a(fromfile()), s(fromfile()), n, a(fromkeyboard())
input #1, m
print a(1); "["; s(3); "]"; n; a(4); m
input "", n, a(fromkeyboard()), m
print n; a(3); m; err
close : kill f : kill g
