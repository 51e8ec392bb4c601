' A graphics screen shows the letters of a literal, also of one that is joined with a STRING or a number.
#include "gfx-show.bi"
screenres 160, 32
dim as string person = "Bo"
dim as integer n = 4
print "Größe"
print "Größe " & person & n
print n & "ü" & "ß"
note screen(1, 3) & " " & screen(2, 3) & " " & screen(2, 7) & " " & screen(3, 2) & " " & screen(3, 3)
finish
