# targets: linux-x86
# Where all arguments lie in memory, VA_FIRST, VA_ARG and VA_NEXT walk along those behind "...".
. "$ROOT/tests/driver/expect.bash"

cat >main.bas <<'BAS'
sub show cdecl (byval count as integer, ...)
    dim as any ptr p = va_first()
    for i as integer = 1 to count
        print va_arg(p, long);
        p = va_next(p, long)
        print va_arg(p, double);
        p = va_next(p, double)
    next
    print " "; *va_arg(p, zstring ptr)
end sub
show(3, 1, 1.5, 2, 2.5, 3, 3.5, "end")
BAS
walk() {
    expect 0 "" -target "$target" -gen "$generator" ../main.bas -x main.exe
    [ "$(launch main.exe)" = " 1 1.5 2 2.5 3 3.5 end" ] || fail "$target: $(launch main.exe)"
}
generators='gas  linux-x86  32  win32'
with_each_target walk
