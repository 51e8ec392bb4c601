# targets: win64
# A DLL exports its procedures, whatever their calling convention.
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
exports() {
    local target=$windows
    expect 0 "" -target "$windows" -gen "$generator" -dll ../counts.bas -x counts.dll
    expect 0 "" -target "$windows" -gen "$generator" -p . ../main.bas -x main.exe
    ! runs_windows || [ "$(launch main.exe)" = " 5 9" ] || fail "$(launch main.exe)"
}
with_each_generator exports
