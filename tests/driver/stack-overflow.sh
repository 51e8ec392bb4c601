# -gen gas64 -exx: endless recursion ends with a message, in threads too.
. "$ROOT/tests/driver/expect.bash"

cat >deep.bas <<'END'
function deep(byval n as integer) as integer
    dim a(0 to 100) as integer
    a(n mod 100) = n
    return deep(n + 1) + a(5)
end function
sub work(byval start as any ptr)
    print deep(1)
end sub
#ifdef THREAD
threadwait(threadcreate(@work))
#else
work(0)
#endif
END
generators='gas64  linux-x86_64  win64  64'
overflow() {
    local option
    for option in "" "-d THREAD"; do
        expect 0 "" -target "$target" -gen gas64 -exx $option ../deep.bas -x deep.exe
        launch deep.exe >output
        [ $? = 4 ] || [ "$target" = "$windows" ] || fail "$option: another exit code"
        grep -qx "Aborting : stack overflow ../deep.bas DEEP" output || fail "$target $option: $(cat output)"
    done
}
with_each_target overflow
