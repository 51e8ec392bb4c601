# Old programs set colours through the display's ports, wait there for its refresh, and read the keyboard's. SCREENSYNC
# waits for the refresh, too.
. "$ROOT/tests/window/window.bash"

start palette <<'END'
dim as long n, code, parts(2), other
dim as double began, synced
screen 12
line (0, 0)-(319, 479), 9, bf
line (320, 0)-(639, 479), 6, bf
out &h3c8, 8 + 48 : out &h3c9, 1 : out &h3c9, 2 : out &h3c9, 3
out &h3c9, 63 : out &h3c9, 0 : out &h3c9, 21
out &h3c8, 20 : out &h3c9, 0 : out &h3c9, 63 : out &h3c9, 0
out &h3c7, 57
for i as integer = 0 to 2 : parts(i) = inp(&h3c9) : next
synced = timer
for i as integer = 1 to 30 : screensync : next
synced = timer - synced
began = timer
do
    wait &h3da, 8, 8 : wait &h3da, 8
    n += 1
loop until n = 30
began = timer - began
do : loop until inp(&h60) = 30                      ' the key goes down
line (0, 0)-(319, 479), 15, bf
do : loop until inp(&h60) = 30 + 128
n = err
other = inp(&h3d4)
other = err
screen 0
print parts(0); parts(1); parts(2); began > 0.4 and synced > 0.4; n; other
END
shows "ff0055 00ff00" 10 10 400 10
xdotool keydown a
shows ffffff 10 10
xdotool keyup a
ends 0 " 63 0 21-1 0 50"
