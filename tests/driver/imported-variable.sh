# A variable of a DLL, through the pointer that its import library names.
. "$ROOT/tests/driver/expect.bash"

echo '__declspec(dllexport) int answer = 42;' >data.c
cat >main.bas <<'END'
extern "c"
    extern import answer as long
end extern
answer += 1
print answer
END
declare -A gcc=([64]=x86_64-w64-mingw32-gcc [32]=i686-w64-mingw32-gcc)
import() {
    "${gcc[$bits]}" -shared -o data.dll ../data.c -Wl,--out-implib,libdata.dll.a || fail "no DLL"
    expect 0 "" -target "$windows" -gen "$generator" -p . -l data ../main.bas -x main.exe
}
with_each_generator import
