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

' A picture with a palette becomes colours.
screenres 5, 3, 8
pset (1, 1), 4
bsave "a.bmp", 0
screenres 5, 3, 32
bload "a.bmp"
note hex(point(1, 1))

' Broken pictures change nothing.
open "a.bmp" for binary as #1
dim as long far = 1000000
put #1, 19, far
close #1
note "broken: " & bload("a.bmp") & " missing: " & bload("none.bmp")
note hex(point(1, 1))
kill "a.bmp"
kill "a.raw"
finish
