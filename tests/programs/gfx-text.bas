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
locate 3, 1 : print wchr(&h2588, 65, 233, 1234, &h2665);
note "wide: " & screen(3, 1) & " " & screen(3, 3) & " " & chr(screen(3, 4)) & screen(3, 5) & pos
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
locate 2, 57 : print "a", "b", "c";
note "zones: " & chr(screen(2, 57), screen(2, 71), screen(3, 1)) & csrlin & pos
width 80, 60
note hiword(width) & " " & csrlin

' Every character of every height is told by its looks, but for blanks and what moves the cursor.
for rows as integer = 30 to 60 step 2
    width 80, rows
    if err = 0 then
        dim as string unlike
        for code as integer = 1 to 254
            locate 2, 2 : print chr(code);
            if screen(2, 2) <> code then unlike += " " & code
        next
        note rows & " rows:" & unlike
    end if
    err = 0
next
locate 1, 1 : print !"ab\bc\td";
note chr(screen(1, 1), screen(1, 2), screen(1, 9)) & pos

' A program's log goes past the picture.
open cons for output as #1
print #1, "log",
print "picture";
print #1, "line"
close #1
note chr(screen(1, 10)) & screen(2, 1)
finish
print "console"
