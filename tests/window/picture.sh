# The picture is there while the program computes, at a size that one can see, and its palette counts.
. "$ROOT/tests/window/window.bash"

start computing <<'END'
screen 13
line (0, 0)-(159, 199), 4, bf
line (160, 0)-(319, 199), 14, bf
do : loop until dir("seen") <> ""
palette 4, 0, 255, 0
do : loop until multikey(1)
screen 0
print "back"
END
has_size 640 400
shows "aa0000 aa0000 ffff55 ffff55" 0 0 319 399 320 0 639 399
touch seen
shows "00ff00 ffff55" 319 399 320 0
xdotool key Escape
ends 0 back

# Most programs clear and draw what everybody sees: no picture lacks their last shape. Nor does one show what a locked
# screen has in between.
start redrawn <<'END'
sub plays(unused as any ptr)                        ' another thread's pauses tell nothing about the picture
    do : sleep 1, 1 : loop
end sub
screen 12
dim as any ptr player = threadcreate(@plays)
dim as boolean locked
do
    locked = multikey(30)
    if locked then screenlock
    cls
    if locked then sleep 20, 1
    for i as integer = 1 to 200
        line (i, i)-(400 + i, 300 + i), i and 15, b
    next
    line (600, 440)-(639, 479), 12, bf
    if locked then screenunlock else sleep 5, 1
loop until multikey(1)
END
shows ff5555 620 460
is_steady() {
    local seen=$(./look redrawn watch 620 460 1)
    [ "$seen" = ff5555 ] || fail "$1: the last shape has been $seen"
}
is_steady "clears and draws"
xdotool keydown a
sleep 0.1
is_steady "locks the screen"
xdotool keyup a key Escape
ends 0 ""

# A picture that is larger than the display is seen whole, also after a smaller one; a full screen has the largest whole
# multiple in the middle.
open_display 800x600x24
start large <<'END'
dim as long width_, height_, depth
screeninfo width_, height_, depth                   ' there is no screen yet: the display's
screen 12
sleep
screenres width_ * 2, height_ + 300, depth
line (0, 0)-(799, 899), rgb(255, 0, 0), bf
line (800, 0)-(1599, 899), rgb(0, 0, 255), bf
sleep
screen 13, , , 1
line (0, 0)-(319, 199), 14, b
sleep
END
has_size 640 480
xdotool key a
[[ $target = win* ]] || has_size 800 450        # the frame takes a part there
shows "ff0000 0000ff" 0 0 780 440
xdotool key a
has_size 800 600
shows "000000 ffff55 ffff55 000000" 79 99 80 100 719 499 720 500
xdotool key a
ends 0 ""
