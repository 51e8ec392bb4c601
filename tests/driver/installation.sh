# hosts: linux windows
# The compiler's folder works wherever it stands, and through the link that an installation makes.
. "$ROOT/tests/driver/expect.bash"

echo 'print "hi"' > hello.bas

# The folder of zqc.exe lacks no more than the tools that run on Windows: these know no libraries.
if [ "$HOST" = windows ]; then
    for target in win64 win32; do
        AS=$BUILD/zqc/bin/$target/as GCC=$BUILD/zqc/bin/$target/gcc LD=$BUILD/zqc/bin/$target/ld \
            "$BUILD/zqc/zqc" -prefix "${ZQCEXE%/*}" -target $target -Wl -nostdlib hello.bas || fail "$target"
    done
    exit
fi

mkdir copy
cp -r "$BUILD/zqc" "copy/with a blank"
cmake --install "$BUILD" --prefix "$PWD/installed" >/dev/null || fail "no installation"

for zqc in "copy/with a blank/zqc" installed/bin/zqc; do
    "$zqc" hello.bas && [ "$(./hello)" = hi ] || fail "$zqc"
    for target in $(ls "$BUILD/zqc/lib" | grep -v js-); do
        "$zqc" -target "$target" hello.bas -x other && [ -s other ] || fail "$zqc -target $target"
    done
    rm hello other
done
[ "$(ls)" = "$(printf '%s\n' copy hello.bas installed)" ] || fail "left behind: $(ls)"
