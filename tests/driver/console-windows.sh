# hosts: windows
# On the console of Windows, too, VIEW PRINT's rows scroll and the others stay; wide text is not taken for its
# code page's bytes.
. "$ROOT/tests/driver/expect.bash"
ZQC=$BUILD/zqc/zqc              # the program runs there, its compiler does not

cat >view.bas <<'END'
declare function GetStdHandle stdcall alias "GetStdHandle" (byval which as ulong) as any ptr
declare function ReadText stdcall alias "ReadConsoleOutputCharacterA" _
    (byval console as any ptr, byval text as zstring ptr, byval length as ulong, byval place as ulong, byref got as ulong) as long
cls
for i as integer = 1 to 6
    print wchr(228); "ine"; i
next
view print 3 to 4
print "a" : print string(width and &hffff, "b"); "c" : print "d"
dim as wstring * 10 typed
input "!", typed
open "rows.txt" for output as #1
print #1, hex(asc(typed, 2)); ":";
for i as integer = 1 to 5
    dim as zstring * 7 row
    dim as ulong got
    ReadText(GetStdHandle(-11), @row, 6, i shl 16, got)
    print #1, rtrim(row); ",";
next
close
END
expect 0 '' -target win64 view.bas
python3 - <<'END'
import fcntl, os, pty, struct, termios, time

pid, terminal = pty.fork()
if pid == 0:
    fcntl.ioctl(0, termios.TIOCSWINSZ, struct.pack("HHHH", 25, 80, 0, 0))
    os.environ["LC_ALL"] = "C.UTF-8"
    wine = os.environ["WINE"]
    os.execvp(wine, [wine, "view.exe"])
while b"!" not in os.read(terminal, 1000):
    pass
while termios.tcgetattr(terminal)[3] & termios.ICANON:      # until the console reads keys
    time.sleep(0.01)
os.write(terminal, "h\u00e4y\r".encode())
try:
    while os.read(terminal, 1000):
        pass
except OSError:                 # the program has ended
    pass
END
rows=$(<rows.txt)
a=$'\x84'                       # in the code page that wine's console has
[ "$rows" = "E4:${a}ine 2,!h${a}y,,${a}ine 5,${a}ine 6," ] || fail "the rows are: $rows"

# A key ends one SLEEP, and stays for INPUT. A letter may have the byte that special keys begin with.
cat >pages.bas <<'END'
dim as string text
print "!"; : sleep
print "?"; : sleep
input "", text
print "("; text; ")"; getkey
END
expect 0 '' -target win64 pages.bas
python3 - <<'END' || fail 'a key ends more than one SLEEP, or is lost, or another one'
import os, pty, select

pid, terminal = pty.fork()
if pid == 0:
    wine = os.environ["WINE"]
    os.execvp(wine, [wine, "pages.exe"])

def read_until(end):
    text = b""
    while end not in text:
        text += os.read(terminal, 1000)
    return text

read_until(b"!")
os.write(terminal, b"a")
assert b"(" not in read_until(b"?")
assert not select.select([terminal], [], [], 0.3)[0]
os.write(terminal, b"b\r")
read_until(b"(")
read_until(b")")
os.write(terminal, "\u03b1".encode())
read_until(b"4")                # 224
END
