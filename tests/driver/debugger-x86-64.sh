# targets: linux-x86_64
# What -gen gas64 writes with -g: gdb stops at lines of the source, and the tables of records name them, too.
. "$ROOT/tests/driver/expect.bash"

cat >debug.bas <<'END'
type point
    as long x, y
    as point ptr nearest
    flag : 3 as ulong
end type
enum colour
    red, green = 5
end enum
dim shared as long numbers(0 to 4)
private sub work(byval n as long, byref p as point)
    static as short calls = 1
    dim as colour c = green
    calls += n
end sub
work(5, type<point>(1, 2))
END
expect 0 "" -gen gas64 -g -dll debug.bas -x libdebug.so
expect 0 "" -gen gas64 -g debug.bas -x program
found=$(gdb -nx -batch -ex 'break debug.bas:13' -ex run -ex backtrace program 2>&1)
[[ "$found" == *"WORK () at debug.bas:13"*"main () at debug.bas:15"* ]] || fail "gdb: $found"

# TYPE DESCRIPTION TEXT of each record
cat >records.py <<'END'
import re, struct, subprocess
program = open("program", "rb").read()
headers = subprocess.run(["readelf", "-SW", "program"], capture_output=True, text=True).stdout
def section(name):
    _, offset, size = (int(number, 16) for number in re.search(re.escape(name) + r" +PROGBITS +(\w+) (\w+) (\w+)", headers).groups())
    return program[offset:offset + size]
texts = section(".dbgstr")
for text, kind, _, description, value in struct.iter_unpack("<IBBHQ", section(".dbgdat")):
    print(f"{kind} {description} {texts[text:texts.index(0, text)].decode()}".rstrip())
END
python3 records.py >records
while read -r record; do
    grep -qxF -- "$record" records || fail "no record $record in
$(cat records)"
done <<'END'
132 0 debug.bas
36 10 WORK:f7
160 0 N:p1
128 0 POINT:Tt20=s24X:1,0,32;Y:1,32,32;NEAREST:21=*20,64,64;FLAG:8,128,3;;
160 0 P:v20
128 0 COLOUR:T22=eRED:0,GREEN:5,;
128 0 C:22
68 13
38 0 CALLS:V5
40 0 NUMBERS:S23=ar1;0;4;1
END
