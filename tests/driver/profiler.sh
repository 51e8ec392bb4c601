# What gprof makes of a program built with -profile
. "$ROOT/tests/driver/expect.bash"

# Of the 64 bits that gprof reads as a number of calls, mingw-w64 sets the lower half.
calls_of() {
    "$gprof" -b -p "$program" gmon.out | awk -v name="$1" '$NF ~ "^" name "(@|$)" { print $4 % 2 ^ 32 }'
}

profiles() {
    local program=profiled levels=0 gprof
    gprof=$($cc -dumpmachine)-gprof
    [ "$target" = "$linux" ] || program=profiled.exe
    cat >profiled.bas <<'END'
sub nothing() constructor
end sub
function work(byval n as long) as long
    return n + 1
end function
function twice(byval n as long) as long
    return work(n) + work(n)
end function
print work(1) + twice(2) + twice(3)
END
    # LLVM's optimised code for 64-bit Windows has no frame pointer that leads to the caller.
    [ "$generator $target" = 'llvm win64' ] || levels='0 2'
    for level in $levels; do
        expect 0 '' -gen "$generator" -target "$target" -profile -O $level profiled.bas -x "$program"
        [ "$(launch "$program")" = ' 16' ] || fail "-profile -O $level: $(launch "$program")"
        [ "$(calls_of WORK) $(calls_of TWICE)" = '5 2' ] || fail "calls, -O $level: $("$gprof" -b -p "$program" gmon.out)"
    done
}
with_each_target profiles
with_each_arm_target profiles
