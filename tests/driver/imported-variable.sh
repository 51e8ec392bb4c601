# A variable of a DLL, through the pointer that its import library names.
. "$ROOT/tests/driver/expect.bash"

echo '__declspec(dllexport) int answer = 42;' >data.c
x86_64-w64-mingw32-gcc -shared -o data.dll data.c -Wl,--out-implib,libdata.dll.a || fail "no DLL"
cat >main.bas <<'END'
extern "c"
    extern import answer as long
end extern
answer += 1
print answer
END
expect 0 "" -target win64 -gen gcc -p . -l data main.bas
