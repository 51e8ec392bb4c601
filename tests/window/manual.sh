# The programs of docs/windows.md do what the page says.
. "$ROOT/tests/window/window.bash"

# begin Paint: the page's paint.bas, whose title that is
begin() {
    start "$1" < <(awk -v name="\`${1,,}.bas\`" '
        $0 == name     { wanted = 1; next }
        wanted && /^```/ { if( wanted++ > 1 ) exit; next }
        wanted' "$ROOT/docs/windows.md")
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
xdotool mouseup 1 key Escape
ends 0 ""

while read -r key x y; do
    begin Steer
    shows "ffaa00 000000" 320 200 "$x" "$y"
    xdotool keydown "$key"
    shows ffaa00 "$x" "$y"
    xdotool keyup "$key" key Escape
    ends 0 ""
done <<'END'
Up 320 100
Down 320 300
Left 220 200
Right 420 200
END

begin Events
has_size 640 400
shows 000000 0 0
xdotool key a
shows ffffff 0 0
./look Events close
ends 0 ""

begin Ask
shows ffffff 0 0
xdotool key b
shows ffffff 0 16
./look Ask close
shows ffffff 0 32
xdotool key n b
./look Ask close
xdotool key y
ends 0 ""
