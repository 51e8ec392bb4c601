# Structures of all small sizes travel between C and the dialect, also through callbacks and behind "...": with
# bit-fields, packed, nested and in unions.
. "$ROOT/tests/driver/expect.bash"

python3 "$ROOT/tests/random_structures.py" 1

structures() {
    local level object layout=
    [[ $target == win* ]] && layout=-mno-ms-bitfields  # the dialect's bit-fields lie as on other systems
    for level in 0 2; do
        object=../$target-$level.o
        [ -e "$object" ] || $cc -O$level $layout -c ../lib.c -o "$object" || fail "$cc -O$level"
        expect 0 "" -target "$target" -gen "$generator" ../main.bas "$object" -x main.exe
        [ "$(launch main.exe)" = done ] || fail "$target, C with -O$level: $(launch main.exe)"
    done
}
with_each_target structures
with_each_arm_target structures
