# The linker's whole command line, for every target: a stand-in prints what it gets.
. "$ROOT/tests/driver/expect.bash"

make_echo_tool tool
export AS=$PWD/tool LD=$PWD/tool EMCC=$PWD/tool DXE3GEN=$PWD/tool CXBE=$PWD/tool DLLTOOL=$PWD/tool

touch a.o libb.a
for target in win64 win32 cygwin-x86_64 linux-x86_64 linux-arm dos xbox freebsd-x86_64 solaris-x86_64 openbsd-x86_64 \
              netbsd-x86_64 darwin-x86_64 js-asmjs; do
    mkdir -p "lib/$target"
    (cd "lib/$target" && touch crt0.o crt1.o crt2.o dllcrt2.o gcrt0.o gcrt1.o gcrt2.o crti.o crtn.o crtbegin.o crtbeginS.o \
        crtend.o crtendS.o zq_shell.html zq_rtlib.js termlib_min.js libgcc_eh.a)
done

# check OPTIONS EXPECTED: what the linker gets; L is the target's folder of libraries.
check() {
    local options=$1 expected=$2
    output=$("$ZQC" -prefix . $options a.o libb.a -l foo -p dir 2>&1 | sed 's/^<\(.*\)>$/\1/; s,\./lib/[^/]*,L,' | tr '\n' ' ')
    [ "$output" = "$expected " ] || fail "$options
expected: $expected
got:      $output"
}

group='-( libb.a -lfoo -lzq'
windows='-lgcc -lmsvcrt -lkernel32 -luser32 -lmingw32 -lmingwex -lmoldname -lgcc_eh -)'

check '-target win64' \
    "-m i386pep -o a.exe -subsystem console -T L/zqextra.x --stack 2097152,2097152 -s -L dir -L L -L . L/crt2.o L/crtbegin.o L/zqrt0.o a.o $group $windows L/crtend.o"
check '-target win32 -s gui -mt -t 64 -nostrip -profile -nolib zqmt,foo' \
    "-m i386pe -o a.exe -subsystem windows -T L/zqextra.x --stack 65536,65536 -L dir -L L -L . L/crt2.o L/gcrt2.o L/crtbegin.o L/zqrt0.o a.o -( libb.a ${windows%-)}-lgmon -) L/crtend.o"
check '-target cygwin-x86_64 -noobjinfo' \
    "-o a.exe -subsystem console --stack 2097152,2097152 -s -L dir -L L -L . L/crt0.o L/zqrt0.o a.o $group -lgcc -lcygwin -lkernel32 -luser32 -)"
check '-target linux-x86_64 -dll -x libfoo.so' \
    '-m elf_x86_64 -o libfoo.so -shared -hlibfoo.so -Bsymbolic-functions --export-dynamic -T L/zqextra.x -s -L dir -L L -L . L/crti.o L/crtbeginS.o L/zqrt0pic.o a.o -( libb.a -lzqpic -lzqgfxpic -lncurses -lm -ldl -lpthread -lgcc -lgcc_eh -lc -) L/crtendS.o L/crtn.o --eh-frame-hdr'
check '-target linux-arm -nodeflibs -static -map m.txt -export -Wl --gc-sections,-v' \
    '-m armelf_linux_eabi -o a -dynamic-linker /lib/ld-linux-armhf.so.3 --export-dynamic -T L/zqextra.x -Bstatic -Map m.txt -s -L dir -L L -L . L/crt1.o L/crti.o L/crtbegin.o a.o -( libb.a -lfoo -) L/crtend.o L/crtn.o --gc-sections -v'
check '-target freebsd-x86_64' \
    "-o a -dynamic-linker /libexec/ld-elf.so.1 -T L/zqextra.x -s -L dir -L L -L . L/crt1.o L/crti.o L/crtbegin.o L/zqrt0.o a.o $group -lgcc -lpthread -lc -lm -lncurses -) L/crtend.o L/crtn.o --eh-frame-hdr"
check '-target solaris-x86_64 -export' \
    "-o a --dynamic-linker /lib/64/ld.so.1 -s -L dir -L L -L . L/crt1.o L/crti.o L/crtbegin.o L/zqrt0.o a.o $group -lgcc -lpthread -lc -lm -lncurses -) L/crtend.o L/crtn.o --eh-frame-hdr"
check '-target openbsd-x86_64' \
    "-o a -dynamic-linker /usr/libexec/ld.so -T L/zqextra.x -s -L dir -L L -L . L/crt0.o L/crtbegin.o L/zqrt0.o a.o $group -lgcc -lpthread -lc -lm -lncurses -) L/crtend.o --eh-frame-hdr"
check '-target netbsd-x86_64 -profile' \
    "-o a -dynamic-linker /usr/libexec/ld.elf_so -T L/zqextra.x -L dir -L L -L . L/gcrt0.o L/crti.o L/crtbegin.o L/zqrt0.o a.o $group -lgcc -lpthread -lc -lm -lncurses -) L/crtend.o L/crtn.o --eh-frame-hdr"
check '-target darwin-x86_64' \
    '-arch x86_64 -o a -L dir -L L -L . L/crt1.o L/zqrt0.o a.o libb.a -lfoo -lzq -lgcc -lSystem -lpthread -lncurses -macosx_version_min 10.4 --eh-frame-hdr'
check '-target js-asmjs -O 2 -x a.js' \
    '-o a.js -O2 -Wno-warn-absolute-paths -s CASE_INSENSITIVE_FS=1 -s TOTAL_MEMORY=67108864 -s ALLOW_MEMORY_GROWTH=1 -s RETAIN_COMPILER_SETTINGS=1 --shell-file L/zq_shell.html --post-js L/zq_rtlib.js --post-js L/termlib_min.js -Ldir -LL -L. a.o libb.a -lfoo -lzq -lzq'

# DOS: the arguments go through a file, and the stack size into the program.
cat >tool <<'END'
#!/bin/sh
cat "${1#@}"
head -c 600 /dev/zero >a.exe
END
expect 0 '-o "a.exe" -T "./lib/dos/i386go32.x" -s -L "./lib/dos" -L "." "./lib/dos/crt0.o" "./lib/dos/zqrt0.o" "a.o" "-(" -lzq -lgcc -lc -lm "-)"' \
    -prefix . -target dos -gen gcc -t 66 a.o
[ "$(od -An -j532 -N4 -tu4 a.exe | tr -d ' ')" = 67584 ] || fail 'stack size of a DOS program'
[ ! -e ldopt.tmp ] || fail 'ldopt.tmp was left'

make_echo_tool tool
check '-target dos -gen gcc -dll' '-o a.dxe -I liba_il.a -U a.o -lc libb.a'

# Xbox: the image replaces the linker's output. Its title is one argument, whatever it holds.
cat >tool <<'END'
#!/bin/sh
for a; do echo "<$a>"; done >>log
[ "$1" != -o ] || touch a.exe
END
expect 0 '' -prefix . -target xbox -gen gcc -title 'x"; touch bad; "' a.o
[ "$(tail -n 3 log | tr '\n' ' ')" = '<-TITLE:x"; touch bad; "> <-OUT:a.xbe> <a.exe> ' ] || fail "xbox: $(cat log)"
[ ! -e a.exe ] && [ ! -e bad ] || fail 'xbox: files'

# A start-up object that is missing: the linker runs, its output goes.
rm lib/linux-x86_64/crt1.o
printf '#!/bin/sh\ntouch a\n' >tool
expect 1 'error 23: File not found, crt1.o' -prefix . -target linux-x86_64 a.o
[ ! -e a ] || fail 'a program without crt1.o was left'
