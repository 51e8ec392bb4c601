' stdin: ab
' stdin: 1
' stdin: 2
' PRINT and its kin on a graphics screen.
#include "gfx-show.bi"
screenres 64, 32
print "ab"; 1
print "long line";
note csrlin & " " & pos & " " & loword(width) & " " & hiword(width)
note chr(screen(1, 1), screen(1, 2), screen(2, 8), screen(3, 1))
color 4, 1
locate 4, 2 : print "x"
note "scrolled: " & chr(screen(1, 1), screen(2, 1), screen(3, 2)) & screen(3, 2, 1)
locate 3, 1 : print wchr(219, 65);
note "wide: " & screen(3, 1) & " " & pos
view print 2 to 3
cls
note "view: " & chr(screen(1, 1), screen(2, 1)) & csrlin
print "1" : print "2" : print "3";
note chr(screen(1, 1), screen(2, 1), screen(3, 1))
view print
cls 0
color 15, 0
locate 1, 1 : print "Q";
show 8, 8

' What was typed stands there too, and the new line if there is one.
dim as string typed
dim as integer m, n
cls
input ; "?", typed
print "!"
input "", m, n
note "typed: " & chr(screen(1, 1), screen(1, 2), screen(1, 3), screen(1, 4), screen(2, 1), screen(3, 1)) & csrlin

screen 12
note loword(width) & " " & hiword(width)
locate 30, 80 : print "E";
note chr(screen(30, 80)) & point(633, 464)
width 80, 60
note hiword(width) & " " & csrlin
finish
print "console"
