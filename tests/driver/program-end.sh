# A program ends at once, although a thread waits for a pipe's text and another pipe is still open.
. "$ROOT/tests/driver/expect.bash"

cat >waiting.bas <<'END'
sub listen(unused as any ptr)
    dim as string text
    open pipe "exec sleep 60 2>&1" for input as #1
    line input #1, text
end sub
dim as any ptr listener = threadcreate(@listen)
open pipe "exec sleep 60 2>&1" for input as #2
sleep 200, 1
end 3
END
expect 0 '' waiting.bas
timeout 20 ./waiting
[ $? = 3 ] || fail 'the end waits for a pipe'
