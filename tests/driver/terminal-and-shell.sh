# Who else has the terminal: a connection that may end, the shell, and the program that RUN starts.
. "$ROOT/tests/driver/expect.bash"

# Once the terminal has gone, nobody waits for keys any more, nor computes. But a pause keeps its length.
cat >gone.bas <<'END'
sub types(unused as any ptr)
    dim as string text
    line input text
end sub
if command(2) = "beside" then threadcreate(@types)
print "ready"
dim as double begin = timer
dim as string text
select case command(1)
case "key":   if getkey <> -1 then end 1
case "keys":  if len(input(2)) > 0 then end 2
case "line":  line input text
case "sleep": sleep
case "pause": sleep 300 : if timer - begin < .29 then end 3
end select
sleep
line input text
end len(text) + len(inkey) + getkey + 1
END
expect 0 '' gone.bas
python3 - <<'END' || fail 'a terminal that has gone is not known'
import os, pty, resource, signal, time

for case in ("key", "keys", "line", "sleep", "pause"):
    for beside in ("", "beside"):
        pid, terminal = pty.fork()
        if pid == 0:
            signal.signal(signal.SIGHUP, signal.SIG_IGN)
            signal.alarm(20)
            resource.setrlimit(resource.RLIMIT_CPU, (1, 1))
            os.execv("./gone", ["./gone", case, beside])
        while not os.read(terminal, 1000).endswith(b"\n"):
            pass
        time.sleep(0.05)        # most often it waits by then
        os.close(terminal)
        status = os.waitpid(pid, 0)[1]
        assert status == 0, (case, beside, status)
END
