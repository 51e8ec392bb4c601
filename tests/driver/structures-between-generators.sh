# Modules of all code generators pass each other structures with bit-fields, also such as no C compiler would lay out.
. "$ROOT/tests/driver/expect.bash"

cat >types.bi <<'BAS'
type TIMED
    flags : 5 as long
    seconds as double
end type
type PACKED field = 4
    id as long
    flags : 8 as uinteger
end type
declare function sum(byval t as TIMED, byval p as PACKED, byval n as long, byval d as double) as TIMED
BAS
cat >sum.bas <<'BAS'
#include "types.bi"
function sum(byval t as TIMED, byval p as PACKED, byval n as long, byval d as double) as TIMED
    return type(t.flags + p.flags, t.seconds + p.id + n + d)
end function
BAS
cat >main.bas <<'BAS'
#include "types.bi"
dim as TIMED t = sum(type(1, 2.5), type(10, 20), 100, 1000)
print t.flags; t.seconds
BAS
modules() {
    local module
    expect 0 "" -target "$linux" -gen "$generator" -c ../sum.bas -o "../$bits-$generator.o"
    for module in ../"$bits"-*.o; do
        expect 0 "" -target "$linux" -gen "$generator" ../main.bas "$module" -x main
        [ "$(launch main)" = " 21 1112.5" ] || fail "with $module: $(launch main)"
    done
}
with_each_generator modules
