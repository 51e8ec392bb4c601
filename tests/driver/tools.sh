# External tools: their arguments, and what their failures lead to
. "$ROOT/tests/driver/expect.bash"

echo 'print "hi"' >a.bas
make_echo_tool echo-tool

# How a tool ends is how zqc ends. Without -v, a tool speaks for itself.
printf '#!/bin/sh\nexit 3\n' >fails
printf '#!/bin/sh\nkill -SEGV $$\n' >dies
chmod +x fails dies
for tool in AS GCC LD; do
    for program in fails dies; do
        ( export $tool=$PWD/$program; expect 1 '' a.bas ) || exit 1
    done
    ( export $tool=$PWD/none; expect 1 "a.bas() error 91: Executable not found: \"$PWD/none\"" a.bas ) || exit 1
done
expect 1 'Executable not found (there are none for dos; -r writes the code for them): ' -target dos a.bas
for target in win64:gcc-mingw-w64-x86-64 linux-powerpc64le:gcc-powerpc64le-linux-gnu js-asmjs:emscripten; do
    expect 1 "Executable not found (install the package ${target#*:}, then build zqc again): " \
        -prefix "$PWD" -target ${target%:*} a.bas
done
if [ "$TARGET" = linux-x86_64 ]; then
    expect 1 'Executable not found (scripts/test fetches gcc for linux-arm, and builds zqc again): ' \
        -prefix "$PWD" -target linux-arm a.bas
fi
LD=$PWD/fails expect 1 "linking failed: '$PWD/fails' terminated with exit code 3" -v a.bas

# Some tools are scripts, and the program behind one may be missing.
sed 's,@[a-z]*@,/none/program,' "$ROOT/cmake/llc.in" >script
chmod +x script
LLC=$PWD/script expect 1 "Executable not found (what this script runs): \"$PWD/script\"" -gen llvm a.bas
rm script

# gcc writes code for processors whose C library is not there.
printf '#!/bin/sh\necho "${1#*=}"\n' >knows-no-file
chmod +x knows-no-file
GCC=$PWD/knows-no-file LD=$PWD/fails expect 1 \
    "File not found (install the C library's development package for linux-x86), libc.so" -target linux-x86 a.bas
rm knows-no-file
[ "$(ls | tr '\n' ' ')" = 'a.bas dies echo-tool fails ' ] || fail "files were left: $(ls)"

# Tools stand beside zqc, and know the programs that help them: PATH has no part in it.
without_path() {
    echo 'print "hi"' >a.bas
    echo '1 RCDATA { "text" }' >a.rc
    PATH=/none expect 0 '' -gen $generator -target $linux a.bas
    [ ! "$windows" ] || PATH=/none expect 0 '' -gen $generator -target $windows a.bas a.rc
}
with_each_generator without_path
rm -r *-*/

# An interrupted run takes the tool with it, and what both have written. An earlier program stays until it is linked.
cat >waits <<'END'
#!/bin/sh
[ "$1" != --version ] || exit
for a; do [ "$last" != -o ] || touch "$a"; last=$a; done
echo $$ >started
exec sleep 100
END
cp waits 'waits too'
sed "s,@[a-z]*@,$PWD/waits too," "$ROOT/cmake/llc.in" >llvm-waits
chmod +x *waits*
ulimit -c 0
while read -r program tool signal code options; do
    printf '\177ELF' >a
    env --default-signal $tool "$ZQC" $options a.bas &  # a script's background jobs ignore Ctrl-\
    until [ -s started ]; do sleep 0.1; done
    kill -$signal $! && wait $!
    [ $? = $((128 + code)) ] || fail "interrupted, $tool: exit code $?"
    kill $(cat started) 2>/dev/null && fail "interrupted by $signal, $tool goes on"
    [ -s a ] && left=stays || left=goes
    [ $left = $program ] || fail "interrupted, $tool: the program $left"
    rm started
done <<'END'
stays GCC=./waits TERM 15
stays AS=./waits TERM 15
stays AS=./waits QUIT 3
goes LD=./waits TERM 15
stays LLC=./llvm-waits QUIT 3 -gen llvm
stays LLC=./llvm-waits PIPE 13 -gen llvm -O 2
END
rm llvm-waits 'waits too'
"$ZQC" -v a.bas | true
rm -f a
[ "$(ls | tr '\n' ' ')" = 'a.bas dies echo-tool fails waits ' ] || fail "interrupted, files were left: $(ls)"

# What a tool writes beside its output stays.
mkdir out
expect 0 '' -Wc -fstack-usage a.bas -x out/a
[ "$(ls out | tr '\n' ' ')" = 'a a.su ' ] || fail "-fstack-usage left $(ls out)"

# arguments TOOL EXPECTED OPTIONS...: the line that -v shows for the tool; RUN is the run's own folder
arguments() {
    local tool=$1 expected=$2
    shift 2
    output=$(env "$tool=$PWD/echo-tool" AS="$PWD/echo-tool" "$ZQC" -v "$@" a.bas 2>&1 | sed -n "s,zqc-[A-Za-z0-9]*/,RUN/,g; s,^[a-zA-Z ]*: *$PWD/echo-tool ,,p" | head -n 1)
    [ "${output% }" = "$expected" ] || fail "$*
expected: $expected
got:      $output"
}

rest='-std=gnu90 -fno-strict-aliasing -frounding-math -fno-math-errno -fwrapv -fno-exceptions -fno-asynchronous-unwind-tables -ffp-contract=off -fwrapv-pointer'
warnings='-S -nostdlib -nostdinc -Wall -Wno-unused -Wno-main -Werror-implicit-function-declaration'
arguments GCC "-m64 -march=x86-64 $warnings -O0 $rest -funwind-tables -fnon-call-exceptions -Wno-format -Wno-psabi \"RUN/a.c\" -o \"RUN/a.asm\"" -target win64 -c
arguments GCC "-m64 -march=x86-64 $warnings -O2 $rest -funwind-tables -fnon-call-exceptions -Wno-format -Wno-psabi -g -fdebug-prefix-map=\"RUN/=\" -mfpmath=sse -msse2 -fno-isolate-erroneous-paths-dereference \"RUN/a.c\" -o \"RUN/a.asm\" -v" \
    -target win64 -asm att -O 2 -fpu sse -g -Wc -v -c
expect 0 ' -march=native ' -v -arch native a.bas
arguments AS '--64 --strip-local-absolute "x.asm" -o "x.o"' -target win64 -gen gas64 -R -c -o x.o
arguments AS '--32 "RUN/a.asm" -o "a.o"' -target win32 -gen gas -edebuginfo -c

# The resource compiler always writes .obj, and finds its headers through INCLUDE.
cat >gorc <<'END'
#!/bin/sh
echo "$INCLUDE" >include.txt
for a; do echo "<$a>"; done
for a; do [ "$last" != /fo ] || touch "$a"; last=$a; done
END
chmod +x gorc
export GORC=$PWD/gorc
touch a.rc
INCLUDE=mine expect 0 '</ni>
</nw>
</o>
</machine>
<X64>
</fo>
<zqc-' -target win64 -c a.rc -o res.o
[[ $output == *'/res.o.obj>
<a.rc>' ]] && [ -e res.o ] || fail 'res.o.obj was not renamed'
grep -q '/inc/win/rc$' include.txt || fail "INCLUDE: $(cat include.txt)"
