# The picture is there while the program computes, at a size that one can see, and its palette counts.
. "$ROOT/tests/window/window.bash"

start computing <<'END'
screen 13
line (0, 0)-(159, 199), 4, bf
line (160, 0)-(319, 199), 14, bf
dim as double began = timer
do : loop until timer > began + 1
palette 4, 0, 255, 0
do : loop until multikey(1)
screen 0
print "back"
END
has_size 640 400
shows "aa0000 aa0000 ffff55 ffff55" 0 0 319 399 320 0 639 399
shows "00ff00 ffff55" 319 399 320 0
xdotool key Escape
ends 0 back
