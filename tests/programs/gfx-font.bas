' DRAW STRING with a font of the program's own.
#include "gfx-show.bi"
screenres 20, 6
dim as any ptr font = imagecreate(8, 4, 0), pixels
dim as integer w, h, bytes, pitch
imageinfo font, w, h, bytes, pitch, pixels
dim as ubyte ptr head = pixels
head[0] = 0 : head[1] = asc("a") : head[2] = asc("b")
head[3] = 3 : head[4] = 4
line font, (0, 1)-(2, 3), 5, b
line font, (3, 1)-(6, 3), 6
draw string (1, 1), "ab?a", , font, trans
draw string step (8, 2), "b", , font, pset
show 20, 6
head[2] = 200
draw string (0, 0), "a", , font
note "broken: " & err
imagedestroy font
finish
