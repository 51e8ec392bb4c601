# A program that is stopped leaves the terminal as it was; one whose output goes nowhere can tell.
. "$ROOT/tests/driver/expect.bash"

# What the tests below share
cat >terminals.py <<'END'
import fcntl, os, pty, signal, struct, termios

def start(program, rows=0, columns=0):
    """The program in a terminal of its own: its process, and the terminal's other end"""
    process, terminal = pty.fork()
    if process == 0:
        fcntl.ioctl(0, termios.TIOCSWINSZ, struct.pack("HHHH", rows, columns, 0, 0))
        signal.signal(signal.SIGINT, signal.SIG_DFL)
        os.execv(program, [program])
    return process, terminal

def read_until(terminal, wanted):
    text = b""
    while wanted not in text:
        text += os.read(terminal, 1000)
    return text
END

cat >screen.bas <<'END'
color 4, 1
locate 1, 1, 0
print "ready";
sleep
END
expect 0 '' screen.bas
python3 - <<'END' || fail 'the terminal is not as it was'
import os, termios, time
from terminals import read_until, start

pid, terminal = start("./screen")

def gives_lines():
    flags = termios.tcgetattr(terminal)[3]
    return flags & termios.ICANON and flags & termios.ECHO

read_until(terminal, b"ready")
while gives_lines():            # until SLEEP waits for a key
    time.sleep(0.01)
assert termios.tcgetattr(terminal)[0] & termios.IXON    # Ctrl+S halts the output, where no INKEY asks for it
os.write(terminal, b"\x03")
read_until(terminal, b"\x1b[0m\x1b[?25h")
assert os.WTERMSIG(os.waitpid(pid, 0)[1]) == 2
assert gives_lines()
END

# Nor does a library that has changed the terminal and is unloaded: the program ends by the signal, not by a crash.
printf 'color 4, 1\nlocate 1, 1\n' >colours.bas
echo 'dylibfree dylibload("./colours.module") : print "ready"; : sleep 9000, 1' >unloads.bas
expect 0 '' -dll colours.bas -x colours.module
expect 0 '' unloads.bas
python3 - <<'END' || fail 'a library that was unloaded'
import os, signal
from terminals import read_until, start

pid, terminal = start("./unloads")
read_until(terminal, b"ready")
os.write(terminal, b"\x03")
assert os.WTERMSIG(os.waitpid(pid, 0)[1]) == signal.SIGINT
END

# A program and its library take keys and lines by turns, and leave the mode that they found.
cat >asks.bi <<'END'
private sub asks(action as string)
    dim as string text
    print action; "?";
    if action = "key" then text = chr(getkey) else line input text
    if text <> iif(action = "key", "k", "ac") then end 1
end sub
END
printf '#include "asks.bi"\nsub more(action as string) export\nasks(action)\nend sub\n' >module.bas
cat >turns.bas <<'END'
#inclib "module"
#include "asks.bi"
declare sub more(action as string)
for i as integer = 1 to 2
    asks("key") : more("line") : more("key") : asks("line") : asks("key") : more("key")
next
END
expect 0 '' -dll module.bas
expect 0 '' -p . turns.bas
LD_LIBRARY_PATH=. python3 - <<'END' || fail 'a library that waits for keys and lines'
import os, pty, subprocess, termios, time

def gives_lines():
    return termios.tcgetattr(program)[3] & termios.ICANON != 0

for input_flags, local_flags in (0, 0), (termios.IXON, 0), (0, termios.ECHO):       # that the user has switched off
    terminal, program = pty.openpty()
    mode = termios.tcgetattr(program)
    mode[0] &= ~input_flags
    mode[3] &= ~local_flags
    termios.tcsetattr(program, termios.TCSANOW, mode)
    line = b"" if local_flags else b"ab\b \bc\r\n"
    turns = subprocess.Popen(["./turns"], stdin=program, stdout=program)
    for expected in [b"key?", b"line?", line + b"key?", b"line?", line + b"key?", b"key?"] * 2:
        shown = b""
        while len(shown) < len(expected):
            shown += os.read(terminal, 1000)
        assert shown == expected, shown
        while gives_lines() != (expected == b"line?"):
            time.sleep(0.001)
        os.write(terminal, b"ab\x7fc\n" if expected == b"line?" else b"k")
    assert turns.wait() == 0 and termios.tcgetattr(program) == mode
END

# What CLS, WIDTH and BEEP ask the terminal for, and the size that it tells
cat >asks.bas <<'END'
cls
print loword(width); hiword(width)
width 100, 30
beep
END
expect 0 '' asks.bas
python3 - <<'END' || fail 'CLS, WIDTH or BEEP'
from terminals import read_until, start

pid, terminal = start("./asks", 24, 70)
expected = b"\x1b[H\x1b[2J 70 24\r\n\x1b[8;30;100t\a"
assert read_until(terminal, expected) == expected
END

# In the classic dialect keys without a character begin with a zero byte, and SLEEP counts seconds.
cat >classic.bas <<'END'
DIM BEGAN AS DOUBLE
K$ = INKEY$
PRINT "ready";
DO: K$ = INKEY$: LOOP UNTIL LEN(K$)
PRINT ASC(K$); RIGHT$(K$, 1);
BEGAN = TIMER
SLEEP 1
PRINT TIMER - BEGAN > .99;
END
expect 0 '' -lang qb classic.bas
python3 - <<'END' || fail 'INKEY$ or SLEEP of the classic dialect'
import os
from terminals import read_until, start

pid, terminal = start("./classic")
read_until(terminal, b"ready")
os.write(terminal, b"\x1b[A")
read_until(terminal, b" 0 H-1 ")
END

# The SCREEN function works on a terminal that does not know its size.
echo 'print "a" : print "b" : print chr(screen(1, 1))' >read.bas
expect 0 '' read.bas
python3 - <<'END' || fail 'no size'
import os
from terminals import start

pid, terminal = start("./read", 0, 80)
assert os.read(terminal, 100)
assert os.waitpid(pid, 0)[1] == 0
END

# It follows a window that gets another size.
cat >grown.bas <<'END'
print "small";
sleep
locate 40, 300
print "x";
end 1 + (screen(40, 300) = asc("x"))
END
expect 0 '' grown.bas
python3 - <<'END' || fail 'the SCREEN function keeps the first size'
import fcntl, os, struct, termios
from terminals import read_until, start

pid, terminal = start("./grown", 25, 80)
read_until(terminal, b"small")
fcntl.ioctl(terminal, termios.TIOCSWINSZ, struct.pack("HHHH", 50, 400, 0, 0))
os.write(terminal, b"k")
assert os.waitstatus_to_exitcode(os.waitpid(pid, 0)[1]) == 0
END

# It knows what VIEW PRINT scrolls and what was typed.
cat >view.bas <<'END'
dim as string text
view print 2 to 3
print "a" : print "b" : print "c"
view print
input text
print chr(screen(2, 1)); chr(screen(1, 3))
END
expect 0 '' view.bas
python3 - <<'END' || fail 'not what stands on the screen'
import os
from terminals import read_until, start

pid, terminal = start("./view", 25, 80)
os.write(terminal, b"hey\n")
read_until(terminal, b"ch\r\n")
END

# Keys that were typed before the terminal says where the cursor is are not lost, for INKEY nor for INPUT.
cat >typed.bas <<'END'
dim as long row = csrlin, column = pos
dim as string keys, first, second
do until len(keys) >= 4
    keys += inkey
loop
row += csrlin
line input first
line input second
end 1 + (row = 15 and column = 9 and keys = "ab" & chr(255) & "H" and first = string(300, "1") and second = "two")
END
expect 0 '' typed.bas
python3 - <<'END' || fail 'keys are lost'
import os, pty, subprocess

terminal, program = pty.openpty()
os.write(terminal, b"a\x1b[7;3R" b"b\x1b[A\x1b[7;9R" + b"1" * 300 + b"\ntw\x1b[8;1R" b"o\n")
subprocess.run(["./typed"], stdin=program, stdout=program, check=True, timeout=20)
END

# Nor are those behind Escape, an INPUT that Ctrl+D has ended, or a line that was typed ahead of INKEY.
cat >ahead.bas <<'END'
dim as string none, first, second, keys
line input none
line input first
do until len(keys) >= 3
    keys += inkey
loop
line input second
do until len(keys) >= 5
    keys += inkey
loop
end 1 + (none = "" and first = "one" and second = "two" and keys = chr(27) + "abcd")
END
expect 0 '' ahead.bas
python3 - <<'END' || fail 'keys that were typed ahead are lost'
import os, pty, subprocess

terminal, program = pty.openpty()
os.write(terminal, b"\x04one\n\x1babtwo\ncd")
subprocess.run(["./ahead"], stdin=program, stdout=program, check=True, timeout=20)
END

# Ctrl+D ends one INPUT # and one EOF each.
cat >ended.bas <<'END'
dim as long first, missing, last
open cons for input as #1
input #1, first, missing
dim as integer ended = eof(1)
input #1, last
end 1 + (first = 5 and missing = 0 and ended and last = 77)
END
expect 0 '' ended.bas
python3 - <<'END' || fail 'Ctrl+D was taken twice'
import os, pty, subprocess

terminal, program = pty.openpty()
os.write(terminal, b"5\n\x04\x0477\n")
subprocess.run(["./ended"], stdin=program, stdout=program, check=True, timeout=20)
END

# Each key counts when it is typed: also behind one that has ended another SLEEP, and one of several bytes. Keys that
# have no code give nothing, not an Escape and not a part of their sequence.
cat >keys.bas <<'END'
dim as string key = inkey           ' from here on the terminal does not echo
print "ready";
sleep
do until key = "q"
    sleep
    key = inkey
    for i as integer = 1 to len(key)
        print asc(key, i);
    next
loop
END
expect 0 '' keys.bas
python3 - <<'END' || fail 'wrong keys'
import os
from terminals import read_until, start

pid, terminal = start("./keys")

read_until(terminal, b"ready")
for keys, codes in (
    (b"ab", b" 97 98"),
    ("\u00e4".encode(), b" 195 164"),
    ("\u4e09".encode(), b" 228 184 137"),
    (b"\x1b[1;5Dx", b" 120"),               # Ctrl+Left
    (b"\x1b[Zx", b" 120"),                  # Shift+Tab
    (b"\x1bax", b" 120"),                   # Alt+a
    (b"\x1b\x1b[Ax", b" 120"),              # Alt+Up
    (b"\x1b[[A", b" 255 59"),               # F1 of three kinds of terminals
    (b"\x1b[11~", b" 255 59"),
    (b"\x1bOP", b" 255 59"),
    (b"\x1b", b" 27"),
    (b"\x13\x11", b" 19 17"),               # Ctrl+S and Ctrl+Q
    (b"q", b" 113"),
):
    os.write(terminal, keys)
    printed = read_until(terminal, codes)
    assert printed == codes, (keys, printed)
END

# A key ends one SLEEP, however many bytes it sends, and stays for INKEY.
cat >pages.bas <<'END'
for page as integer = 1 to 3
    print page;
    sleep
next
dim as string keys, key
do
    key = inkey
    keys += key
loop while len(key)
print len(keys);
END
expect 0 '' pages.bas
python3 - <<'END' || fail 'a key ends more than one SLEEP'
import os, select
from terminals import read_until, start

pid, terminal = start("./pages")

for printed, key in ((b" 1", b"a"), (b" 2", "\u00e4".encode()), (b" 3", b"\x1b[A"), (b" 5", b"")):
    assert read_until(terminal, printed) == printed
    assert not key or not select.select([terminal], [], [], 0.1)[0]
    os.write(terminal, key)
END

# A line is whole, and can be corrected, whatever other threads ask the terminal meanwhile.
cat >clock.bas <<'END'
dim shared as string all, taken
sub clock(unused as any ptr)
    sleep 200                   ' by then, somebody waits for the line
    do
        dim as long row = csrlin, column = pos
        if len(all) = 0 then taken += inkey
        sleep 5
    loop
end sub
threadcreate(@clock)
dim as string text
open cons for input as #1
do
    line input #1, text
    all += text + "|"
loop until eof(1)
end 1 + (all = "one two|three |" and taken = "")
END
expect 0 '' clock.bas
python3 - <<'END' || fail 'a line that was typed is not whole'
import os, pty, select, subprocess

terminal, program = pty.openpty()
clock = subprocess.Popen(["./clock"], stdin=program, stdout=program)

def answer(seconds):
    while select.select([terminal], [], [], seconds)[0]:
        os.write(terminal, b"\x1b[7;9R" * os.read(terminal, 1000).count(b"\x1b[6n"))
        seconds = 0

answer(None)                    # to the first question
for key in "one tw\u00f6\x7fo\n" "lost\x15thr\u4e09\x7fee\x13\x11 more\x17\n" "\x04":
    os.write(terminal, key.encode())
    answer(0.02)
while clock.poll() is None:
    answer(0.02)
assert clock.returncode == 0
END

# Who waits for a key or a line gets it at once, though another thread sleeps and runs commands.
cat >waits.bas <<'END'
sub other(unused as any ptr)
    sleep 100
    shell "printf '!'"
    do
        sleep 5
    loop
end sub
threadcreate(@other)
print getkey;
shell "printf '?'; read text; echo $text"
sleep
print asc(inkey);
END
expect 0 '' waits.bas
python3 - <<'END' || fail 'another thread has taken the key'
import os, time
from terminals import read_until, start

pid, terminal = start("./waits")
for printed, keys in ((b"!", "a"), (b" 97?", "a line\n"), (b"\na line\r\n", "b"), (b" 98", "")):
    read_until(terminal, printed)
    for key in keys:
        time.sleep(0.02)
        os.write(terminal, key.encode())
END

# PRINT USING sends a terminal its items in one piece, but shows them before the next one waits or fails.
cat >items.bas <<'END'
declare function take cdecl alias "read" (as long, as any ptr, as uinteger) as integer
function typed() as integer
    dim as ubyte key
    take(0, @key, 1)
    return key
end function
function writes() as integer
    dim as string text
    open "/proc/self/io" for input as #1
    do
        line input #1, text
    loop until left(text, 6) = "syscw:"
    close #1
    return valint(mid(text, 7))
end function
dim as integer before = writes()
print using "## ## ## ##"; 1; 2; 3; 4
print writes() - before;
print using "<##> <###>"; 5; typed();
dim as integer ptr nothing
print using "## ##"; 6; *nothing
END
expect 0 '' items.bas
# A sanitizer would end the program in its own way.
ASAN_OPTIONS=$ASAN_OPTIONS:handle_segv=0 python3 - <<'END' || fail 'the items of PRINT USING are not there'
import os
from terminals import read_until, start

pid, terminal = start("./items")
for printed, keys in (b" 1  2  3  4\r\n 1< 5> <", b"\n"), (b" 10> 6 ", b""):
    read_until(terminal, printed)
    os.write(terminal, keys)
assert os.WTERMSIG(os.waitpid(pid, 0)[1]) == 11
END

# In the background a program sleeps as long as it wants to, and is not stopped.
echo 'sleep 100 : end 3 + len(inkey)' >background.bas
expect 0 '' background.bas
python3 - <<'END' || fail 'stopped in the background'
import os, pty

pid, terminal = pty.fork()
if pid == 0:
    program = os.fork()
    if program == 0:
        os.setpgid(0, 0)
        os.execv("./background", ["./background"])
    status = os.waitpid(program, os.WUNTRACED)[1]
    os._exit(os.WIFEXITED(status) and os.WEXITSTATUS(status))
os.write(terminal, b"for the shell\n")
assert os.waitstatus_to_exitcode(os.waitpid(pid, 0)[1]) == 3
END

# What a program puts in place of the terminal is read as any other input. In the end the terminal is as it was.
cat >replaced.bas <<'END'
extern "C"
    declare function dup(file as long) as long
    declare function dup2(file as long, as_ as long) as long
    declare function pipe(ends as long ptr) as long
    declare function write_ alias "write"(file as long, text as const zstring ptr, size as uinteger) as integer
end extern
dim as string none, text, keys
dim as long ends(1), terminal = dup(0)
print "end?"
line input none
print "key?"
sleep                               ' its key stays at the terminal
pipe(@ends(0))
write_(ends(1), !"a\nbcline\n", 9)
dup2(ends(0), 0)
keys = inkey & getkey & getkey & input(2)
line input text
dup2(terminal, 0)
keys &= inkey
dup2(ends(0), 0)
end 1 + (keys = "9710bck" and text = "line")
END
expect 0 '' replaced.bas
python3 - <<'END' || fail 'what stands in place of the terminal is not read'
import os, termios
from terminals import read_until, start

pid, terminal = start("./replaced")
for printed, key in ((b"end?", b"\x04"), (b"key?", b"k")):
    read_until(terminal, printed)
    os.write(terminal, key)
assert os.waitpid(pid, 0)[1] == 0
flags = termios.tcgetattr(terminal)[3]
assert flags & termios.ICANON and flags & termios.ECHO
END

# A program whose terminal has gone leaves the one that its caller uses alone.
cat >gone.bas <<'END'
dim as string key
do until key = "k"
    key = inkey
loop
print "key"
sleep 500
END
expect 0 '' gone.bas
python3 - <<'END' || fail 'another terminal is changed'
import os, pty, subprocess, termios, tty

pid, outer = pty.fork()
if pid == 0:
    tty.setraw(0)
    terminal, program = pty.openpty()
    os.write(terminal, b"k")
    with subprocess.Popen(["./gone"], stdin=program, stdout=subprocess.PIPE) as gone:
        os.close(program)
        gone.stdout.read(3)
        os.close(terminal)
    os._exit(termios.tcgetattr(0)[3] & termios.ICANON != 0)
assert os.waitpid(pid, 0)[1] == 0
END

# A dialogue through pipes: what was printed is sent before the program waits for more, and not for each line before.
cat >dialogue.bas <<'END'
dim as string text
line input text : print text
line input text : print text
line input text : print text
if eof(0) then end 1
print input(2) : print input(2)
print getkey
print getkey
END
expect 0 '' dialogue.bas
python3 - <<'END' || fail 'not sent when the program waits, or too often'
import os, subprocess

reads, writes = os.pipe2(os.O_DIRECT)       # keeps what is written at once apart
with subprocess.Popen(["./dialogue"], stdin=subprocess.PIPE, stdout=writes) as dialogue:
    for sent, answer in ((b"a\nb\nhal", b"a\nb\n"), (b"f\n", b"half\n"), (b"123", b"12\n"), (b"45", b"34\n 53\n"), (b"6", b" 54\n")):
        dialogue.stdin.write(sent)
        dialogue.stdin.flush()
        printed = os.read(reads, 1000)
        assert printed == answer, (sent, printed)
END

# What could not be written is never forgotten, whatever was asked in between.
cat >full.bas <<'END'
dim as long value
open "/dev/full" for binary as #1
put #1, , value
get #1, 1, value
if close(#1) = 0 then end 1
dim as string text = "hello"
open scrn for output as #1
print #1, text
dim as integer closed = close(#1), number = err
open err for output as #1
print #1, closed; number
END
expect 0 '' full.bas
[ "$(./full 2>&1 >/dev/full)" = ' 24 24' ] || fail 'CLOSE tells that nothing was written'
[ "$(./full 2>&1 >&-)" = ' 24 24' ] || fail 'CLOSE tells that there is no output'
echo 'print "hello"' >hello.bas
expect 0 '' hello.bas
./hello >/dev/full 2>/dev/null
[ $? = 24 ] || fail 'the end of the program tells that its text was lost'

# A file does not take the place of a closed stream, nor does a pipe.
printf 'open "data.txt" for output as #1\nprint "text"\nprint #1, "data"\n' >closed.bas
expect 0 '' closed.bas
./closed >&-
[ "$(<data.txt)" = data ] || fail "the file holds $(<data.txt)"
cat >piped.bas <<'END'
dim as string text
open pipe "echo data" for input as #1
line input #1, text
end len(text)
END
expect 0 '' piped.bas
./piped <&- >&- 2>/dev/null
[ $? = 4 ] || fail 'the command has no output'

# What a program reports while it works stands where it belongs, in a file as well.
printf 'open err for output as #1\nprint "first"\nprint #1, "then"\nprint "last"\n' >report.bas
expect 0 '' report.bas
./report >report.txt 2>&1
[ "$(<report.txt)" = $'first\nthen\nlast' ] || fail "the order is $(<report.txt)"
windows=win64
if runs_windows; then
    expect 0 '' -target win64 report.bas
    WINEPREFIX=$BUILD/wine WINEDEBUG=-all "$WINE" report.exe >report.txt 2>&1
    [ "$(<report.txt)" = $'first\r\nthen\r\nlast\r' ] || fail "the order on Windows is $(<report.txt)"
fi
