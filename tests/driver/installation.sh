# hosts: linux windows
# The compiler's folder works wherever it stands, through the link that an installation makes, and on other machines.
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

# Another machine has the archive, and tools by their usual names, but not these folders or this version of gcc.
cpack --config "$BUILD/CPackConfig.cmake" -B "$PWD/packed" >/dev/null && tar -xzf packed/zqc-*.tar.gz || fail "no archive"
cd zqc-*/ || fail "the archive's folder"
named=$(grep -rIlF -e "$ROOT" -e "$BUILD" .; find . -type l \( -lname "$ROOT/*" -o -lname "$BUILD/*" \))
[ ! "$named" ] || fail "these lead back to the project: $named"
linked=$(find lib/zqc/lib -type l -lname '/*')
[ ! "$linked" ] || fail "not copied: $linked"
newer=$(grep -l __isoc23 lib/zqc/lib/linux-*/libzq*.a)
[ ! "$newer" ] || fail "these link with new C libraries only: $newer"
bin/zqc share/doc/zqc/examples/bricks.bas && [ -s share/doc/zqc/examples/bricks ] || fail "the archive's compiler"
[ -s share/doc/zqc/docs/README.md ] || fail "the archive has no manual"

# What is not installed there is named as it would be.
ln -sfn /none/as "lib/zqc/bin/$TARGET/as"
ZQC=bin/zqc expect 1 'Executable not found: "/none/as"' ../hello.bas
