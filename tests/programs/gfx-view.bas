' VIEW, WINDOW, pages and the palette.
#include "gfx-show.bi"
screenres 20, 10, 8, 2
view (2, 2)-(11, 7), 1, 2
pset (0, 0), 3
line (5, 5)-(50, 50), 4, bf
note point(0, 0) & " " & point(-1, 0)
view screen (2, 2)-(11, 7)
pset (3, 3), 5
view
show 20, 10

window (0, 0)-(190, 90)
pset (10, 10), 6
note point(10, 10) & pmap(10, 0) & pmap(10, 1) & pmap(1, 2) & pmap(8, 3)
pset step(10, 10), 6
note point(0) & point(1) & point(2) & point(3) & " " & pmap(97, 0) - pmap(14, 0)
window screen (0, 0)-(190, 90)
note point(10, 80) & pmap(10, 1)
window

screenset 1, 0
cls
pset (0, 0), 9
flip
screenset 0, 0
note point(0, 0) & point(1, 8)
screen , 1, 0
note point(0, 0) & " " & hex(screen())
screen , 0, 0

dim as long c, pal(255)
palette 9, &h3f2a15
palette get 9, c
note hex(c)
palette get using pal(0)
pal(9) = 63 : pal(10) = -1
palette using pal(0)
dim as long r, g, b
palette get 9, r, g, b
note r & " " & g & " " & b
redim as long whole(255)
palette get using whole
note str(whole(9) = pal(9))
dim as longint red, green, blue, large(255)
palette get using large
large(9) = &h010203
palette using large
palette get 9, red, green, blue
note red & " " & green & " " & blue & " " & large(10)

dim as integer w, h, depth, bytes, pitch, rate
dim as string driver
screeninfo w, h, depth, bytes, pitch, rate, driver
note w & " " & h & " " & depth & " " & bytes & " " & pitch & " " & driver
screeninfo w, h
*cptr(ubyte ptr, screenptr + 21) = 7
note str(point(1, 1))
dim as integer mouse = getmouse(w, h)
note multikey(1) & mouse & w
dim as integer buttons, kept = 7
dim as single axis
dim as string joystick = getjoystick(0, buttons, axis) & " " & buttons & " " & axis
screencontrol 1, kept
note joystick & " " & kept & " " & (screenglproc("glClear") = 0)
note "no such size: " & screenres(0, 5) & point(1, 1)
finish
pset (1, 1), 1
print err; screenptr
