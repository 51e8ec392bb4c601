# No file of the user's is written over or deleted, and no intermediate one is left.
. "$ROOT/tests/driver/expect.bash"

# files NAME...: exactly these are in the folder.
files() {
    diff <(printf '%s\n' "$@" | sort) <(ls | sort) || fail 'the folder holds other files'
}

# same ARGUMENTS...: zqc refuses, and no file changes.
same() {
    cp -r . ../before
    expect 1 'error 26: File access error' "$@"
    diff -r . ../before >/dev/null || fail "zqc $*: changed files: $(diff -r . ../before)"
    rm -r ../before
}

mkdir project && cd project || exit 1
echo 'print "hi"' >hello.bas

expect 0 '' hello.bas
files hello hello.bas
[ "$(./hello)" = hi ] || fail 'hello prints hi'
expect 0 '' hello.bas

# A program replaces an earlier one. Anything else only when it is named, and that is told before the tools' long work.
echo 'a list of mine' >hello
GCC=/none same hello.bas
expect 0 '' hello.bas -x hello
cp hello.bas scores.dat.bas
printf '%400s' mine | tr ' ' '\0' >scores.dat
same scores.dat.bas
rm scores.dat*
mkdir folder && cp hello.bas folder.bas
same folder.bas
same hello.bas -x folder
[[ $output == *'(something else has this name: -x gives the program another)'* ]] || fail "a folder: $output"
rm -r folder*

# A linker that is killed leaves no half program. An earlier one is a program, too, if it may not be read, and if it is
# for another system.
(ulimit -c 0 -f 40; "$ZQC" hello.bas 2>/dev/null) && fail 'the linker has written more than it may'
[ -e hello ] && fail 'the killed linker has left half a program'
expect 0 '' hello.bas
chmod 111 hello
expect 0 '' hello.bas
printf 'MZ\220\0' >hello
expect 0 '' hello.bas

# A page is zqc's if the runtime library is in it. What emcc makes beside it takes no file's place, and the page may be
# a link.
cat >../emcc <<'END'
#!/bin/sh
for a; do [ "$last" != -o ] || output=$a; last=$a; done
cat "$ROOT/src/runtime/program/start-web.c" >"$output"
touch "${output%.*}.js"
rm "${output%.*}.js"
END
chmod +x ../emcc
echo 'mine' >hello.js
export EMCC=$PWD/../emcc
echo '<!doctype html><title>My own page</title>' >hello.html
same -target js-asmjs hello.bas
expect 0 '' -target js-asmjs hello.bas -x hello.html
mv hello.html page.html
ln -s page.html hello.html
expect 0 '' -target js-asmjs hello.bas
unset EMCC
[ "$(<hello.js)" = mine ] && [ -L hello.html ] || fail 'hello.js or a link was replaced'
rm hello.html hello.js page.html

# Other compilers name the program by -o. An object that is not kept takes no file's place.
expect 0 'warning 50(1): -o names the object file, -x the program: write -x prog' hello.bas -o prog
expect 1 'warning 50(1)' -w error hello.bas -o prog
expect 0 '' hello.bas -o prog.o
expect 0 '' -C hello.bas -o prog
expect 0 '' hello.bas -o prog -x hello
rm prog
echo 'mine' >notes.txt
cp hello.bas other.bas
for name in hello notes.txt other.bas; do
    expect 0 "write -x $name" -o $name hello.bas
done
[ "$(./hello)" = hi ] && [ "$(<notes.txt)" = mine ] && cmp hello.bas other.bas || fail '-o has changed a file'
rm hello notes.txt other.bas

while IFS=: read -r options left; do
    expect 0 '' $options hello.bas
    files hello.bas $left
    rm $left
done <<'END'
-r:hello.c
-rr:hello.asm
-R -c:hello.c hello.o
-RR -C -x out:hello.asm hello.o out
-c -o obj.o:obj.o
-pp:hello.pp.bas
-lib:libhello.a
END

cp hello.bas 'in "quotes".bas'
expect 0 '' -g 'in "quotes".bas'
rm 'in "quotes"'*

# Two runs take the same source at the same time: one waits in the C compiler until the other is done.
printf '#!/bin/sh\ntouch started\nuntil [ -e go ]; do sleep 0.05; done\nexec "$REAL" "$@"\n' >../gcc
chmod +x ../gcc
echo 'print "version"; VERSION' >v.bas
REAL=$BUILD/zqc/bin/$TARGET/gcc GCC=$PWD/../gcc "$ZQC" -g -d VERSION=1 v.bas -x v1 &
until [ -e started ]; do sleep 0.05; done
expect 0 '' -g -d VERSION=2 v.bas -x v2
expect 0 '' -d VERSION=3 -lib v.bas
expect 0 '' -g -d VERSION=1 v.bas -x again
touch go
wait $! && rm started go
[ "$(./v1; ./v2)" = 'version 1
version 2' ] && cmp v1 again || fail 'one run took what another had written'
[ "$(ar t libv.a)" = v.o ] || fail 'names in a library'
rm v.bas v1 v2 again libv.a

# A source's folder that may not be written: not even for a moment is anything there.
mkdir ../sources && cp hello.bas ../sources && touch -d '2001-01-01 UTC' ../sources
expect 0 '' ../sources/hello.bas -x hello
expect 0 '' -c ../sources/hello.bas -o hello.o
[ "$(date -ur ../sources +%Y)" = 2001 ] || fail 'something was written beside the source'
files hello hello.bas hello.o
rm hello hello.o

# Of a faulty module nothing is left, not even what was to be kept.
echo 'print nothing' >faulty.bas
expect 1 'error 42: Variable not declared, nothing' -r faulty.bas
rm faulty.bas
files hello.bas

# Only a hand-written hello.c is there.
mkdir ../only && cp hello.bas ../only/hello.c
(cd ../only && expect 1 'error 23: File not found, hello.bas' hello.bas && files hello.c) || exit 1

# Files with the names of intermediate ones
echo 'mine' >hello.c
echo 'mine' >hello.asm
printf '.globl answer\nanswer: ret\n' | as --noexecstack -o hello.o -
cp hello.o hello.copy
expect 0 '' hello.bas
files hello hello.asm hello.bas hello.c hello.copy hello.o
[ "$(cat hello.c hello.asm)" = "mine
mine" ] && cmp hello.o hello.copy || fail 'hello.c, hello.asm or hello.o was replaced'
expect 0 '' -nostrip hello.bas hello.o
[ "$(./hello)" = hi ] && nm hello | grep -q answer || fail 'hello.bas and hello.o were not both linked'
expect 0 '' -r hello.bas
grep -q mine hello.c && fail '-r did not replace hello.c'
rm hello hello.c hello.asm hello.o hello.copy

# Outputs that are inputs
cp hello.bas prog
ln -s hello.bas link.c
same -b prog
same -b link.c -r
same -pp hello.bas -o hello.bas
same -c hello.bas -o hello.bas
same hello.bas -x hello.bas
same hello.bas -map hello.bas
echo 'const n = 1' >part.bi
echo '#include "part.bi"' >whole.bas
same whole.bas -x part.bi
same -c whole.bas -o ../project/part.bi
rm prog link.c part.bi whole.bas

# A device as the object, which root could delete
if mknod device c 1 3 2>/dev/null; then
    expect 1 'main' -C hello.bas -o device
    [ -c device ] || fail 'a device was deleted'
    rm device
fi

# Two outputs with one name
cp hello.bas other.bas
while read -r options; do
    expect 1 'error 26: File access error' $options
    rm -f hello hello.c hello.o out.c out.o
    files hello.bas other.bas
done <<'END'
hello.bas -map hello
-c hello.bas -o out.o other.bas -o ./out.o
-r hello.bas -o out.o other.bas -o out.o
-pp hello.bas -o out.c other.bas -o out.c
-R hello.bas -x hello.c
-C hello.bas -x hello.o
END
rm other.bas

# An icon takes no name of the program that it belongs to.
cp hello.bas before.bas
printf '/* XPM */\r\nstatic char *icon[] = {\r\n"1 1 1 1",\r\n"a c #000000",\r\n"a"};\r\n' >hello.xpm
for lang in zq qb; do
    expect 0 '' -lang $lang -nostrip hello.bas hello.xpm
    files before.bas hello hello.bas hello.xpm
    [ "$(./hello)" = hi ] && nm hello | grep -q ' zq_program_icon$' && cmp hello.bas before.bas || fail "icon, -lang $lang"
    rm hello
done
echo 'no icon' >hello.xpm
expect 1 '' hello.bas hello.xpm

# Names are never read as anything else.
mkdir 'my dir' "$(printf 'long%.0s' {1..60})"
for name in 'my dir/a b' 'x";touch bad;"' '$(touch bad)' -dash "$(printf 'long%.0s' {1..60})/$(printf 'name%.0s' {1..50})"; do
    cp -- hello.bas "$name.bas"
    expect 0 '' -b "$name.bas" -map 'my map.txt'
    [ "$(./"$name")" = hi ] && [ -s 'my map.txt' ] || fail "a program named $name"
done
[ ! -e bad ] || fail 'a name was run as a command'

# A full disk is an error, whichever file it cuts off.
for i in {1..300}; do echo "print $i" >&3; echo "const number$i = $i"; done 3>-r.bas >-pp.bas
trap '' XFSZ
for option in -r -pp; do
    output=$(ulimit -f 2; "$ZQC" $option ./$option.bas 2>&1; echo "code $?")
    [[ $output == *'error 26: File access error'*'code 1' ]] || fail "full disk, $option: $output"
done
