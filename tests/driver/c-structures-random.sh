# Structures of all small sizes travel between C and the dialect, also through callbacks.
. "$ROOT/tests/driver/expect.bash"

python3 "$ROOT/tests/random_structures.py" 1

# runs_with TARGET COMPILER LAUNCHER...
runs_with() {
    local target=$1 compiler=$2 level output
    shift 2
    for level in 0 2; do
        [ -e "../$target-$level.o" ] || $compiler -O$level -c ../lib.c -o "../$target-$level.o" || fail "$compiler -O$level"
        expect 0 "" -target "$target" -gen "$generator" ../main.bas "../$target-$level.o" -x "$target.exe"
        output=$("$@" "./$target.exe" | tr -d '\r')
        [ "$output" = done ] || fail "$target, C with -O$level: $output"
    done
}

# The folder that the first test of a Windows program makes
export WINEPREFIX=$BUILD/wine WINEDEBUG=-all
runs_windows() {
    [ -e "$WINEPREFIX/system.reg" ] && { [ "$bits" = 64 ] || [ -e /usr/lib/wine/wine ]; }
}

structures() {
    local processor=x86_64
    [ "$bits" = 64 ] || processor=i686
    runs_with "$linux" "gcc -m$bits"
    ! runs_windows || runs_with "$windows" "$processor-w64-mingw32-gcc" wine
}
with_each_generator structures
