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

# The end of the program has the last word, whatever its other threads do with the terminal. So has RUN: the next
# program gets all keys.
cat >next.bas <<'END'
dim as string text
print "next?"
line input text
end 1 + (text = "a line")
END
expect 0 '' next.bas
cat >ends.bas <<'END'
sub play(unused as any ptr)
    do
        color 4
        dim as string key = inkey
        color 2
    loop
end sub
sub leave(unused as any ptr)
    end
end sub
color 4
threadcreate(@play)
sleep 1, 1
select case command(1)
case "thread": threadcreate(@leave) : sleep
case "error":  error 5
case "signal", "stopped": print "signal?" : sleep 20000, 1
case "run":    run "./next"
end select
END
expect 0 '' ends.bas
python3 - <<'END' || fail 'the terminal is not as it was'
import os, pty, signal, termios, time

def read(terminal):
    for attempt in range(2):
        try:
            return os.read(terminal, 1000)
        except OSError:         # the program has ended; its last text may still come behind the first such error
            pass
    return b""

signal.alarm(60)
ways = ("end", 0), ("thread", 0), ("error", 5), ("signal", -signal.SIGTERM), ("run", 0)
for way, code in ways * 10 + (("stopped", -signal.SIGTERM),):
    pid, terminal = pty.fork()
    if pid == 0:
        os.execv("./ends", ["./ends", way])
    text = b""
    while part := read(terminal):
        before, text = text, text + part
        if b"signal?" in text and b"signal?" not in before:
            if way == "stopped":        # it takes no text, but a second signal ends the program
                output = os.open(f"/proc/{pid}/fd/1", os.O_RDWR | os.O_NOCTTY)
                termios.tcflow(output, termios.TCOOFF)
                os.close(output)
                time.sleep(0.1)
                os.kill(pid, signal.SIGTERM)
                time.sleep(0.1)
            os.kill(pid, signal.SIGTERM)
        if b"next?" in text and b"next?" not in before:
            os.write(terminal, b"a line\n")
    assert os.waitstatus_to_exitcode(os.waitpid(pid, 0)[1]) == code, way
    flags = termios.tcgetattr(terminal)[3]
    assert flags & termios.ICANON and flags & termios.ECHO, way
    assert text.endswith(b"\x1b[0m") or way == "stopped", (way, text[-50:])
    os.close(terminal)
END

# An interactive shell that the program starts keeps the terminal, though a thread waits for a line.
cat >lends.bas <<'END'
sub types(unused as any ptr)
    dim as string text
    line input text
end sub
threadcreate(@types)
sleep 50, 1                     ' most often it waits by then
select case command(1)
case "run":   run "/bin/bash", "--rcfile inside -i"
case "exec":  end exec("/bin/bash", "--rcfile inside -i")
case "shell": end shell("bash --rcfile inside -i")
end select
END
expect 0 '' lends.bas
echo 'echo in$((1 + 1))' >inside

# A program that was stopped, and has come to the front again, gets its keys at once. So do its destructors, behind RUN.
# And a pause, in which it looks for that, is never too short.
cat >again.bas <<'END'
type Leaving
    unused as long
    declare destructor()
end type
destructor Leaving()
    print chr(getkey); " ends"
end destructor
dim shared as Leaving leaves
dim as string key
for i as integer = 1 to 5
    dim as double begin = timer
    sleep 101
    if timer - begin < .1009 then end 1
next
print "inkey?"
do
    key = inkey
loop until len(key)
print key; " getkey?"
print chr(getkey); " sleep?"
sleep
print inkey; " destructor?"
run "/bin/true"
END
expect 0 '' again.bas
python3 - <<'END' || fail 'a shell that the program starts is stopped, or keys do not come behind fg'
import os, pty, signal, time

signal.alarm(60)
shell, terminal = pty.fork()
if shell == 0:
    os.environ["HISTFILE"] = ""
    os.execvp("bash", ["bash", "--norc", "-i"])

def read_until(end):
    text = b""
    while end not in text:
        text += os.read(terminal, 1000)

for way in "run", "exec", "shell":
    os.write(terminal, f"./lends {way}; echo {way} $?\n".encode())
    read_until(b"in2")
    time.sleep(0.2)             # most often the thread has looked again by then
    os.write(terminal, b"exit 7\n")
    read_until(f"{way} 7".encode())

os.write(terminal, b"./again\n")
for waits, key in ((b"inkey?", b"a"), (b"a getkey?", b"b"), (b"b sleep?", b"c"), (b"c destructor?", b"d")):
    read_until(waits)
    os.write(terminal, b"\x1a")
    read_until(b"Stopped")
    os.write(terminal, b"bg\n")
    time.sleep(0.2)             # the system can stop any program behind fg that asks for keys just before it
    os.write(terminal, b"fg\n" + key)
read_until(b"d ends")
END
