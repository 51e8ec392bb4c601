' Every shape, some of them partly outside.
#include "gfx-show.bi"
screenres 48, 24
circle (8, 8), 5, 1
circle (20, 8), 5, 2, , , 0.5, f
circle (32, 8), 6, 3, 0, 3.14159/2
circle (32, 8), 6, 4, -3.14159, -3*3.14159/2
line (0, 20)-(47, 23), 5, , &hf0f0
line (40, 2)-(46, 12), 6, b
line (-10, 14)-(100, 19), 7
line (-5, 22)-step(10, 10), 8, bf
pset (47, 0), 9
pset step(-2, 0), 9
line -step(0, 1), 10
note point(0) & "," & point(1)
show 48, 24

cls
draw "bm5,5 c2 r4 d4 l4 u4 bm+2,+2 p3,2 bm20,10 nu5 nr5 nd5 nl5 ta45 u6 ta0 s8 e2"
draw string (0, 12), "Ag&", 9
line (30, 0)-(46, 14), 4, b
line (38, 0)-(38, 14), 4
pset (38, 7), 0
paint (34, 7), chr(1, 2, 3, 4), 4
show 48, 24
' DRAW's colour stays until COLOR names another.
draw "c5" : draw "bm47,0 u0" : note str(point(47, 0))
color 6 : draw "u0" : note str(point(47, 0))

' Arcs reach both ends, so that PAINT stays inside.
screen 12
circle (170, 99), 130, 15, 3.927, 5.4978, 5/12
note point(262, 137) & " " & point(78, 137)
for i as integer = 1 to 60
    dim as single a = i / 10, b = a + 1 + i / 20, x = 300, y = 200, r = 50 + i
    cls
    circle (x, y), r, 1, a, b - 2 * int(b / 6.2831853) * 3.14159265, 0.7
    line (x, y)-(x + r * cos(a), y - 0.7 * r * sin(a)), 1
    line (x, y)-(x + r * cos(b), y - 0.7 * r * sin(b)), 1
    paint (x + r / 2 * cos((a + b) / 2), y - 0.35 * r * sin((a + b) / 2)), 2, 1
    if point(0, 0) <> 0 then note "leak: " & i
next
screenres 48, 24

' Filled arcs have the pixels between their ends, and no others.
const FULL = 6.2831853
dim as integer wrong
for i as integer = 0 to 99
    dim as single a = i / 8, length = 0.1 + (i * 7 mod 62) / 10
    cls
    circle (20, 12), 11, 1, a + iif(i and 1, FULL, 0), a + length, 1, f
    for y as integer = 0 to 23
        for x as integer = 0 to 39
            dim as single distance = sqr((x - 20) ^ 2 + (y - 12) ^ 2), angle = atan2(12 - y, x - 20) - a
            angle -= int(angle / FULL) * FULL
            dim as single fromend = iif(abs(angle - length) < angle, abs(angle - length), angle)
            if FULL - angle < fromend then fromend = FULL - angle
            dim as integer expected = iif(distance < 11 andalso angle < length, 1, 0)
            if abs(distance - 11) > 1 andalso fromend * distance > 1 andalso point(x, y) <> expected then wrong += 1
        next
    next
next
note "wrong: " & wrong

' No angle is infinite.
err = 0
draw "a" & string(400, "9") & "u5"
note str(err)

' A border is the same colour with its alpha byte and without.
screenres 9, 9, 32
line (2, 2)-(6, 6), &hffffff, b
paint (4, 4), &hff00ff00, &hffffffff
note hex(point(4, 4)) & " " & hex(point(0, 0))
finish
