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
exports() {
    local target=$windows
    expect 0 "" -target "$windows" -gen "$generator" -dll ../counts.bas -x counts.dll
    expect 0 "" -target "$windows" -gen "$generator" -p . ../main.bas -x main.exe
    expect 0 "" -target "$windows" -gen "$generator" ../reload.bas -x reload.exe
    ! runs_windows || [ "$(launch main.exe; launch reload.exe)" = $' 5 9\n 1' ] || fail "$(launch reload.exe)"
}
with_each_generator exports
