# What the tests in a window share; they begin with: . "$ROOT/tests/window/window.bash"
. "$ROOT/tests/driver/expect.bash"
target=$TARGET

gcc -O1 "$ROOT/tests/window/look.c" -o look -lX11 || fail "look.c needs libX11"
trap 'kill $program $display 2>/dev/null; end_windows' EXIT

# All windows of a wine server are on the display that it began with, so each display has a server of its own.
# That needs a folder of its own, too. Links are enough, but for the files that each server writes.
copy_windows() {
    mkdir windows
    cp -al "$BUILD"/wine/{dosdevices,drive_c} windows
    cp -a "$BUILD"/wine/{*.reg,.update-timestamp} windows
}
start_windows() {
    [ -d windows ] || copy_windows
    windows_folder=$PWD/windows
    WINEPREFIX=$windows_folder WINEDEBUG=-all "$WINE" wineboot
}
end_windows() { [ -z "$windows_folder" ] || WINEPREFIX=$windows_folder wineserver -k; }

# open_display WIDTHxHEIGHTxDEPTH: the programs that start from now on have this one, and nobody else has.
open_display() {
    [ -z "$display" ] || kill "$display"
    end_windows
    local number
    read -r number < <(exec Xvfb -displayfd 1 -screen 0 "$1" -nolisten tcp -noreset 2>/dev/null)
    display=$!
    [ -n "$number" ] || fail "no display"
    export DISPLAY=:$number
    [[ $target != win* ]] || start_windows
}

# start NAME [OPTIONS FOR ZQC]: a program from standard input. Its title is its name.
start() {
    name=$1
    shift
    cat >"$name.bas"
    expect 0 "" -target "$target" "$name.bas" -x "$name.exe" "$@"
    (set -o pipefail; launch "$name.exe" >"$name.txt" 2>&1) &
    program=$!
}

# until_is WANTED COMMAND...: what it prints, now or soon
until_is() {
    local wanted=$1 got tries=100
    shift
    until got=$("$@" 2>&1) && [ "$got" = "$wanted" ]; do
        [ $((tries -= 1)) -gt 0 ] || fail "$name: $*: $got, expected $wanted
$(cat "$name.txt")"
        sleep 0.05
    done
}

has_size() { until_is "$*" ./look "$name" size; }           # has_size WIDTH HEIGHT
shows() { until_is "$1" ./look "$name" pixel "${@:2}"; }    # shows COLOUR X Y, or shows "COLOUR COLOUR" X Y X Y

# point_at X Y: the mouse, in the window
point_at() { xdotool mousemove --window "$(./look "$name" id)" "$@"; }

# ends CODE TEXT: the program, with all that it has printed
ends() {
    wait "$program"
    local code=$? printed
    printed=$(cat "$name.txt")
    program=
    [[ "$code $printed" = "$1 $2" ]] || fail "$name: exit code $code, expected $1; printed:
$printed
expected:
$2"
}

open_display 1280x1024x24
