# targets: linux-x86_64
# -z retinflts: with -gen gas64, a TYPE of one real comes back as that real does.
. "$ROOT/tests/driver/expect.bash"

cat >reals.c <<'C'
double onedouble(int n);
float onesingle(int n);
double bothreals(int n) { return onedouble(n) + onesingle(n); }
double half(int n) { return n / 2.; }
C
cat >reals.bas <<'BAS'
extern "c"
type ONEDOUBLE
    x as double
end type
type ONESINGLE
    x as single
end type
function onedouble(byval n as long) as ONEDOUBLE
    return type(n + .25)
end function
function onesingle(byval n as long) as ONESINGLE
    return type(n * 10)
end function
declare function bothreals(byval n as long) as double
declare function half(byval n as long) as ONEDOUBLE
end extern
print bothreals(3); half(5).x; onedouble(1).x + onesingle(2).x
BAS
generators='gas64  linux-x86_64  64  win64'
reals() {
    $cc -O2 -c ../reals.c || fail "$cc reals.c"
    expect 0 "" -target "$target" -gen gas64 -z retinflts ../reals.bas reals.o -x reals.exe
    [ "$(launch reals.exe)" = " 33.25 2.5 21.25" ] || fail "$target: $(launch reals.exe)"
}
with_each_target reals
