# The programs of docs/windows.md do what the page says.
. "$ROOT/tests/window/window.bash"

# begin Paint: the page's paint.bas, whose title that is
begin() {
    start "$1" < <(python3 "$ROOT/tests/manual.py" docs/windows.md "${1,,}.bas")
}

begin Paint
has_size 640 400
point_at 100 100
xdotool mousedown 1
point_at 300 100
shows ffff00 200 100
xdotool mouseup 1 click 4
point_at 300 200
xdotool mousedown 1
point_at 100 200
shows beff00 200 200
xdotool mouseup 1
./look Paint close
ends 0 ""

# The ball has left the middle, and lies in the direction of the key.
while read -r key x y; do
    begin Steer
    shows ffaa00 320 200
    xdotool keydown "$key"
    shows 000000 320 200
    xdotool keyup "$key"
    way=()
    for i in {1..6}; do
        way+=($((320 + i * x)) $((200 + i * y)))
    done
    [[ $(./look Steer pixel "${way[@]}") = *ffaa00* ]] || fail "Steer: $key"
    xdotool keydown Escape
    ends 0 ""
    xdotool keyup Escape
done <<'END'
Up 0 -30
Down 0 30
Left -30 0
Right 30 0
END
begin Steer
shows ffaa00 320 200
./look Steer close
ends 0 ""

# A button that is held down is one click; elsewhere it is none.
begin Lamp
shows 555555 320 140
point_at 320 290
xdotool mousedown 1
shows ffff55 320 140
sleep 0.1
shows ffff55 320 140
xdotool mouseup 1
point_at 100 290
xdotool click 1
sleep 0.1
shows ffff55 320 140
point_at 320 290
xdotool mousedown 1
shows 555555 320 140
xdotool mouseup 1 key a
ends 0 ""

# A key that is held down and repeats is one shot; in the pause it is none.
begin Fire
has_size 640 400
xdotool keydown space
shows "ffff55 000000" 40 200 80 200
sleep 0.8
xdotool keyup space key p
sleep 0.1
xdotool key space
sleep 0.1
xdotool key p
sleep 0.1
shows 000000 80 200
xdotool key space
shows "ffff55 000000" 80 200 120 200
xdotool key Escape
ends 0 ""

# On Linux this aplay plays the sound: it tells what.
printf '#!/bin/sh\necho "$@" >>played.txt\n' >aplay
chmod +x aplay
PATH=$PWD:$PATH begin Bang
has_size 640 400
[[ $target = win* ]] || until_is "-q bang.wav" cat played.txt
xdotool key space
[[ $target = win* ]] || until_is "-q bang.wav
-q bang.wav" cat played.txt
xdotool key a
ends 0 ""

begin Events
has_size 640 400
shows 000000 0 0
xdotool key a
shows ffffff 0 0
./look Events close
ends 0 ""

# Enter and Backspace do what they do elsewhere, and after an "n" the text is still there.
begin Ask
shows "ffffff 000000" 0 0 0 16
xdotool key p p BackSpace Return p
shows "ffffff 000000 ffffff" 2 20 18 20 2 36
./look Ask close
shows ffffff 6 50
xdotool key n
shows "ffffff 000000" 2 36 6 50
./look Ask close
xdotool key y
ends 0 ""
