' Pictures and plain memory go into files and come back.
#include "gfx-show.bi"

for depth as integer = 8 to 32 step 8
    if depth <> 24 then
        screenres 5, 3, depth
        dim as ulong c = iif(depth = 8, 200, rgb(248, 4, 8))
        pset (4, 2), c
        palette 200, 10, 20, 30
        bsave "a.bmp", 0
        bsave "a.raw", 0
        dim as string before = point(4, 2) & " " & point(0, 0)
        cls
        palette
        line (0, 0)-(4, 2), 1, bf
        bload "a.bmp"
        note "bmp " & err & " " & (before = point(4, 2) & " " & point(0, 0))
        dim as long r, g, b
        palette get 200, r, g, b
        note r & " " & g & " " & b
        cls
        bload "a.raw"
        note "raw " & err & " " & (before = point(4, 2) & " " & point(0, 0))
    end if
next

' A picture of four colours leaves the others as they are.
screenres 5, 3, 8
palette 3, 40, 50, 60
bsave "a.bmp", 0
dim as long colors = 4
open "a.bmp" for binary as #1
put #1, 47, colors
close #1
palette 3, 0, 0, 0
palette 4, 70, 80, 90
bload "a.bmp"
dim as long r3, r4, green, blue
palette get 3, r3, green, blue
palette get 4, r4, green, blue
note "reds " & r3 & " " & r4

' A picture with a palette becomes colours.
screenres 5, 3, 8
pset (1, 1), 4
bsave "a.bmp", 0
screenres 5, 3, 32
bload "a.bmp"
note hex(point(1, 1))

' 24 bits have no alpha part.
bsave "a.bmp", 0, 0, 0, 24
open "a.bmp" for binary as #1
note "size " & lof(1)
close #1

' Broken pictures change nothing.
open "a.bmp" for binary as #1
dim as long far = 1000000
put #1, 19, far
close #1
note "broken: " & bload("a.bmp") & " missing: " & bload("none.bmp")
note hex(point(1, 1))

' Nor do those of other formats. A program may load them for a decoder of its own.
open "a.png" for output as #1
print #1, chr(&h89) & "PNG" & !"\r\n\26\n" & string(200, "x");
close #1
dim as any ptr image = imagecreate(2, 2), buffer = callocate(208)
*cptr(long ptr, buffer) = 1  ' as an image begins
note "png: " & bload("a.png") & " " & bload("a.png", image) & " " & bload("a.png", buffer)
note hex(point(1, 1)) & " " & hex(point(1, 1, image)) & " " & cptr(ubyte ptr, buffer)[207]
imagedestroy image
deallocate buffer
open "a.jpg" for output as #1
print #1, !"\255\216\255\254" & string(1000, "x");  ' its comment comes first
close #1
image = imagecreate(100, 100, 0, 32)
note "jpg: " & bload("a.jpg", image)
imagedestroy image
buffer = allocate(20000)  ' where the image was
note "own: " & bload("a.jpg", buffer)
deallocate buffer
kill "a.png"
kill "a.jpg"
kill "a.bmp"
kill "a.raw"
finish
