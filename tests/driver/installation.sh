# The compiler's folder works wherever it stands, and through the link that an installation makes.
. "$ROOT/tests/driver/expect.bash"

echo 'print "hi"' > hello.bas
mkdir copy
cp -r "$BUILD/zqc" "copy/with a blank"
cmake --install "$BUILD" --prefix "$PWD/installed" >/dev/null || fail "no installation"

for zqc in "copy/with a blank/zqc" installed/bin/zqc; do
    "$zqc" hello.bas && [ "$(./hello)" = hi ] || fail "$zqc"
    "$zqc" -target win64 hello.bas && [ -s hello.exe ] || fail "$zqc -target win64"
    rm hello hello.exe
done
[ "$(ls)" = "$(printf '%s\n' copy hello.bas installed)" ] || fail "left behind: $(ls)"
