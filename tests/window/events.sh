# SCREENEVENT tells keys, the mouse and the close button in their order. A tap that is shorter than the program's loop
# is seen once by those who ask what is down.
. "$ROOT/tests/window/window.bash"

start events <<'END'
type event
    as long kind, code, key, x, y
end type
dim as event e
dim as string told
screenres 640, 400
pset (0, 0), 15
do
    while screenevent(@e)
        if len(told) = 0 and e.kind <> 1 then continue while        ' how the mouse came there
        told &= e.kind & " " & e.code & " " & e.key & " " & e.x & "," & e.y & chr(10)
    wend
    sleep 1, 1
loop until e.kind = 7
screen 0
print told;
END
shows ffffff 0 0
point_at 320 200
sleep 0.1
xdotool keydown a keyup a key Up
xdotool mousemove_relative 10 5 click 3 click 4
./look events close
ends 0 "1 30 97 320,200
2 30 0 320,200
1 72 18687 320,200
2 72 0 320,200
3 0 0 330,205
4 2 0 330,205
5 2 0 330,205
6 1 0 330,205
7 0 27647 330,205"

start taps <<'END'
dim as long x, y, wheel, buttons, i, keys, clicks
screen 13
pset (0, 0), 15
do
    sleep 100, 1
    i += 1
    keys -= multikey(30)
    getmouse x, y, wheel, buttons
    if buttons = 1 then clicks += 1
loop until inkey = "q"
screen 0
print keys; clicks; wheel
END
shows ffffff 0 0
point_at 320 200
xdotool key a click 1 click 5
sleep 0.3
xdotool key q
ends 0 " 1 1-1"

# SETMOUSE moves the pointer, and keeps it inside.
start pointer <<'END'
screenres 640, 400
pset (0, 0), 15
sleep
setmouse 100, 50, , 1
do : sleep : loop until inkey = "q"
END
pointer_at() { xdotool getmouselocation | cut -d " " -f 1,2; }
shows ffffff 0 0
xdotool windowfocus "$(./look pointer id)"      # as window managers do: only who has the focus can keep the pointer
point_at 0 0
corner=$(pointer_at)
point_at 100 50
wanted=$(pointer_at)
point_at 300 300
xdotool key a
until_is "$wanted" pointer_at
xdotool mousemove 0 0
until_is "$corner" pointer_at
xdotool key q
ends 0 ""
