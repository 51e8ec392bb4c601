' GET, PUT with its modes, and images of other depths.
#include "gfx-show.bi"

function mix( byval from as ulong, byval under as ulong, byval param as any ptr ) as ulong
    return from + under + *cptr(integer ptr, param)
end function

screenres 24, 8
line (0, 0)-(3, 3), 5, b
pset (1, 1), 3
dim as ubyte area(0 to 32 + 16 - 1), small(0 to 20)
get (0, 0)-(3, 3), area(0)
note err & " " & area(32) & area(37)
err = 0
get (0, 0)-(3, 3), small(0)
note "too small: " & err & " " & small(0)
err = 0
get (20, 0)-step(4, 4), area(0)
note "outside: " & err & " " & area(32)

line (4, 0)-(23, 7), 1, bf
dim as integer extra = 2
put (5, 1), area(0), pset
put (10, 1), area(0), trans
put (15, 1), area(0)
put (20, 1), area(0), (1, 1)-step(5, 1), custom, @mix, @extra
put (22, 6), area(0), pset
put (-2, 5), area(0), or
show 24, 8

' Colours with alpha values.
dim as any ptr img = imagecreate(4, 1, rgba(200, 100, 0, 128), 32), under = imagecreate(4, 1, rgb(0, 100, 255), 32)
pset img, (3, 0), rgb(255, 0, 255)
put under, (0, 0), img, (0, 0)-(0, 0), alpha
put under, (1, 0), img, (0, 0)-(0, 0), alpha, 64
put under, (2, 0), img, (0, 0)-(0, 0), add, 255
put under, (3, 0), img, (3, 0)-(3, 0), trans
for x as integer = 0 to 3
    note hex(point(x, 0, under))
next
err = 0
put (0, 0), img, pset
note "other depth: " & err

dim as integer w, h, bytes, pitch, size
dim as any ptr pixels
imageinfo img, w, h, bytes, pitch, pixels, size
note w & " " & h & " " & bytes & " " & pitch & " " & size
imagedestroy img
imagedestroy under

' An image that is put onto itself arrives as it was, whichever way it moves.
for way as integer = 0 to 8
    dim as integer dx = way mod 3 - 1, dy = way \ 3 - 1, wrong = 0
    dim as any ptr moved = imagecreate(5, 5, 0, 32)
    for i as integer = 0 to 24
        pset moved, (i mod 5, i \ 5), i
    next
    put moved, (dx, dy), moved, or
    for i as integer = 0 to 24
        dim as integer x = i mod 5 - dx, y = i \ 5 - dy
        dim as integer came = iif(x >= 0 and x < 5 and y >= 0 and y < 5, x + 5 * y, 0)
        wrong -= point(i mod 5, i \ 5, moved) <> (i or came)
    next
    if wrong then note "moved " & dx & "," & dy & ": " & wrong
    imagedestroy moved
next
img = imagecreate(600, 1, 0, 32)
for x as integer = 0 to 599 : pset img, (x, 0), x : next
put img, (1, 0), img, pset
for x as integer = 1 to 599
    if point(x, 0, img) <> x - 1 then note "moved to the right: " & x
next
imagedestroy img

' What a program's function returns has the screen's bits, no more.
screen 12
img = imagecreate(1, 1, 14)
pset (0, 0), 15
put (0, 0), img, custom, @mix, @extra
note "mixed: " & point(0, 0)
imagedestroy img

' The mask colour fills a new image; 16 bits keep what they can.
screenres 4, 4, 16
img = imagecreate(2, 2)
note hex(point(0, 0, cptr(const any ptr, img)))
pset (0, 0), rgb(255, 130, 7)
note hex(point(0, 0))
put (0, 0), img, trans
note hex(point(0, 0)) & " " & hex(point(1, 1))
imagedestroy img
finish
