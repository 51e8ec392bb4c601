# targets: win64
# Variables of a DLL, through the pointers that its import library names. Texts keep their lengths, arrays their bounds.
. "$ROOT/tests/driver/expect.bash"

echo '__declspec(dllexport) int answer = 42;
__declspec(dllexport) struct { char text[5], behind[5]; } texts = { "", "last" };
__declspec(dllexport) int squares[3] = { 1, 4, 9 };' >data.c
cat >main.bas <<'END'
extern "c"
    extern import answer as long
    extern import texts as zstring * 5
    extern import squares(1 to 3) as long
end extern
sub show(a() as long)
    print lbound(a); ubound(a); a(3)
end sub
answer += 1 : texts = "Christopher"
print answer; " "; texts; " "; *(@texts + 5);
show squares()
END
declare -A gcc=([64]=x86_64-w64-mingw32-gcc [32]=i686-w64-mingw32-gcc)
import() {
    "${gcc[$bits]}" -shared -o data.dll ../data.c -Wl,--out-implib,libdata.dll.a || fail "no DLL"
    expect 0 "" -target "$windows" -gen "$generator" -p . -l data ../main.bas -x main.exe
    local target=$windows
    ! runs_windows || [ "$(launch main.exe)" = " 43 Chri last 1 3 9" ] || fail "it prints $(launch main.exe)"
}
with_each_generator import
