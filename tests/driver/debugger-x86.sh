# targets: linux-x86
# gdb finds procedures, variables of blocks, types and lines in what -gen gas writes with -g.
. "$ROOT/tests/driver/expect.bash"

cat >debug.bas <<'END'
type point
    as long x, y
    as point ptr nearest
end type
type person
    as string * 5 firstname
    as wstring * 4 title
    as string * 3 initials(0 to 1)
    as long age
end type
dim shared as long numbers(0 to 4) = {1, 2, 3, 4, 5}
dim shared as person ada = ("Ada", "Ms", {"A", "AL"}, 36)
sub work(byval n as long, byref p as point)
    dim as point q
    dim as zstring * 6 text = "local"
    q.x = n * 2
    for i as long = 1 to 2
        static as short calls
        calls += 1
    next
end sub
work(ada.age, type<point>(1, 2))
END
cat >commands <<'END'
set language c
info scope WORK
info line debug.bas:16
print NUMBERS
print ADA
ptype struct POINT
END
expect 0 "" -target linux-x86 -g debug.bas -x program
found=$(gdb -nx -batch -x commands program 2>&1)
while read -r text; do
    [[ "$found" == *"$text"* ]] || fail "gdb does not say: $text
$found"
done <<'END'
Symbol N is an argument at stack/frame offset 8, length 4.
Symbol P is a reference argument at offset 12, length 12.
Symbol Q is a local variable at frame offset -16, length 12.
Symbol TEXT is a local variable at frame offset -24, length 6.
Line 16 of "debug.bas" starts at address
= {1, 2, 3, 4, 5}
= {FIRSTNAME = "Ada\000\000", TITLE = {77, 115, 0, 0}, INITIALS = {"A\000\000", "AL\000"}, AGE = 36}
struct POINT *NEAREST;
END

# A record has no room for higher lines. Their code has none then, not that of a line before.
{ printf 'declare sub behind()\nbehind()\n'; yes '' | head -70000; printf 'behind()\nsub behind()\n    print 1\nend sub\n'; } >long.bas
expect 0 "" -target linux-x86 -g long.bas -x long
{ echo set language c; objdump -d long | sed -n 's/^ *\([0-9a-f]*\):.*call.*<BEHIND>$/info line *0x\1/p'; } >calls
found=$(gdb -nx -batch -x calls long 2>&1)
[[ $found == 'Line 2 of "long.bas" starts at '*$'\n''No line number information available for '* ]] || fail "gdb: $found"
