# targets: win64
# Variables of a DLL, through the pointers that its import library names; C reads them by their own names, too. Texts
# keep their lengths, arrays their bounds.
. "$ROOT/tests/driver/expect.bash"

echo '__declspec(dllexport) int answer = 42;
__declspec(dllexport) struct { char text[5], behind[5]; } texts = { "", "last" };
__declspec(dllexport) int squares[3] = { 1, 4, 9 };' >data.c
echo 'extern int answer; int direct(void) { return answer; }' >reader.c
: >empty.bas
cat >main.bas <<'END'
extern "c"
    extern import answer as long
    extern import texts as zstring * 5
    extern import squares(1 to 3) as long
    declare function direct() as long
end extern
sub show(a() as long)
    print lbound(a); ubound(a); a(3)
end sub
answer += 1 : texts = "Christopher"
print answer; direct(); " "; texts; " "; *(@texts + 5);
show squares()
END
declare -A gcc=([64]=x86_64-w64-mingw32-gcc [32]=i686-w64-mingw32-gcc)
import() {
    local target=$windows
    "${gcc[$bits]}" -c ../data.c ../reader.c || fail "no objects"
    "${gcc[$bits]}" -shared data.o -o data.dll -Wl,--out-implib,libdata.dll.a || fail "no DLL"
    try "a DLL of gcc"
    expect 0 "" -target "$windows" -gen "$generator" -dll ../empty.bas data.o -x data.dll
    try "a DLL of zqc"
}
try() {
    expect 0 "" -target "$windows" -gen "$generator" -p . -l data ../main.bas reader.o -x main.exe
    ! runs_windows || [ "$(launch main.exe)" = " 43 43 Chri last 1 3 9" ] || fail "$1: it prints $(launch main.exe)"
}
with_each_generator import
