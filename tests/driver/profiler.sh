# What gprof makes of a program built with -profile
. "$ROOT/tests/driver/expect.bash"

# Of the 64 bits that gprof reads as a number of calls, mingw-w64 sets the lower half.
calls_of() {
    "$gprof" -b -p "$program" gmon.out | awk -v name="$1" '$NF ~ "^" name "(@|$)" { print $4 % 2 ^ 32 }'
}

profiles() {
    local gprof=gprof program=profiled
    [ "$target" = "$linux" ] || gprof=$processor-w64-mingw32-gprof program=profiled.exe
    cat >profiled.bas <<'END'
function work(byval n as long) as long
    return n + 1
end function
function twice(byval n as long) as long
    return work(n) + work(n)
end function
print work(1) + twice(2) + twice(3)
END
    expect 0 '' -gen "$generator" -target "$target" -profile profiled.bas -x "$program"
    [ "$(launch "$program")" = ' 16' ] || fail "-profile: $(launch "$program")"
    [ "$(calls_of WORK) $(calls_of TWICE)" = '5 2' ] || fail "calls: $("$gprof" -b -p "$program" gmon.out)"

    expect 0 '' -gen "$generator" -target "$target" -profile -O 2 profiled.bas -x "$program"
    [ "$(launch "$program")" = ' 16' ] || fail "-profile -O 2: $(launch "$program")"
}
with_each_target profiles
