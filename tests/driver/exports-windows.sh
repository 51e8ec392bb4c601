# targets: win64
# A DLL exports its procedures, whatever their calling convention, and gives back what it has taken.
. "$ROOT/tests/driver/expect.bash"

cat >counts.bas <<'END'
common shared total as long
sub add(byval n as long) export
    total += n
end sub
function addfast __fastcall (byval a as long, byval b as long, byval c as long) as long export
    total += a - b * c
    return total
end function
extern "c"
function addc(byval n as long) as long export
    return total + n
end function
end extern
END
cat >main.bas <<'END'
#inclib "counts"
declare sub add(byval n as long)
declare function addfast __fastcall (byval a as long, byval b as long, byval c as long) as long
extern "c"
declare function addc(byval n as long) as long
end extern
add(1)
print addfast(10, 2, 3); addc(4)
END
cat >reload.bas <<'END'
declare function TlsAlloc stdcall alias "TlsAlloc" () as ulong
dim as ulong slot = TlsAlloc()
dylibfree(dylibload("counts.dll"))
print TlsAlloc() - slot
END
# The program's end stops the library's threads before the library writes its last line.
cat >log.bas <<'END'
type Report
    number as long
    declare destructor()
end type
destructor Report()
    print #1, "last"
    close #1
end destructor
dim shared as Report ends
sub writes(unused as any ptr)
    do
        print #1, space(30000)
    loop
end sub
sub begin() export
    open "log.txt" for output as #1
    for i as integer = 1 to 4 : threadcreate(@writes) : next
end sub
END
printf '#inclib "log"\ndeclare sub begin()\nbegin()\nsleep 50, 1\n' >stops.bas
exports() {
    local target=$windows
    expect 0 "" -target "$windows" -gen "$generator" -dll ../counts.bas -x counts.dll
    expect 0 "" -target "$windows" -gen "$generator" -p . ../main.bas -x main.exe
    expect 0 "" -target "$windows" -gen "$generator" ../reload.bas -x reload.exe
    ! runs_windows || [ "$(launch main.exe; launch reload.exe)" = $' 5 9\n 1' ] || fail "$(launch reload.exe)"
    expect 0 "" -target "$windows" -gen "$generator" -dll ../log.bas -x log.dll
    expect 0 "" -target "$windows" -gen "$generator" -p . ../stops.bas -x stops.exe
    ! runs_windows || { launch stops.exe && grep -q last log.txt; } || fail "a library's threads that were stopped"
}
with_each_generator exports
