' A picture, palette, held keys and the mouse.
const keyright = 77
dim as integer x = 10, mousex, mousey, wheel, buttons, lastbuttons
screen 13
palette 5, 63                                       ' red
line (0, 0)-(319, 199), 1, bf
do
    screenlock
    line (0, 90)-(319, 110), 1, bf
    if multikey(keyright) then x = 300
    line (x, 95)-(x + 10, 105), 5, bf
    getmouse mousex, mousey, wheel, buttons
    if buttons = 1 then line (mousex, mousey)-(mousex + 9, mousey + 9), 5, bf
    screenunlock
    screensync
loop until inkey = "q"
screen 0
print "Back at"; x
