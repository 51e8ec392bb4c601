# How arguments are read, and the checks once all are known
. "$ROOT/tests/driver/expect.bash"

expect_table <<'END'
1 | | usage: zqc [options] <input files>
1 | -help | -gen gas|gas64|gcc|llvm
1 | --help -v | -z retinflts
0 | -version | Zephyrine Compiler - Version
1 | -Help | error 81: Invalid command-line option, "-Help" (write -help)
1 | -Dll | error 81: Invalid command-line option, "-Dll" (write -dll)
1 | -L | error 81: Invalid command-line option, "-L" (zqc -help lists them)
1 | -vec2 | error 81: Invalid command-line option, "-vec2" (zqc -help lists them)
1 | -O2 | error 81: Invalid command-line option, "-O2" (write -O 2)
1 | -Os | error 81: Invalid command-line option, "-Os" (zqc -help lists them)
1 | -list | error 81: Invalid command-line option, "-list" (write -l ist for a library)
1 | -o | error 81: Invalid command-line option, "-o"
1 | a.txt | error 81: Invalid command-line option, "a.txt"
1 | a | error 81: Invalid command-line option, "a"
1 | a.xpm b.xpm | error 81: Invalid command-line option, "b.xpm"
1 | -x '' | error 81: Invalid command-line option
1 | -arch i686 | error 81: Invalid command-line option, "-arch i686"
1 | -asm ATT | error 81: Invalid command-line option, "ATT"
1 | -maxerr abc | error 81: Invalid command-line option, "abc"
1 | -print Host | error 81: Invalid command-line option, "Host"
1 | -target js | error 81: Invalid command-line option, "js" (write win64, win32, linux-x86_64, linux-x86,
1 | -target linux-amd64 | error 81: Invalid command-line option, "linux-amd64"
1 | -fpu x87 -vec 1 | error 284: Selected option requires an SSE FPU mode
1 | -target dos -arch 64 | error 82: Selected non-x86 CPU when compiling for DOS, x86-64
1 | -gen gas -target linux-x86_64 | error 83: Selected -gen gas|gas64 ASM backend is incompatible with CPU, x86-64
1 | -gen gas64 -target darwin-x86_64 | error 81: Invalid command-line option, -gen gas64 is not available for darwin-x86_64
1 | -target linux a.rc | error 291: Resource file given for target system that does not support them, a.rc
1 | -target win64 a.xpm | error 291: Resource file given for target system that does not support them, a.xpm
0 | -target linux-x86_64 -gen GAS64 -asm att -version | error 84: -asm att used for -gen gas
0 | -pic -print sha-1 a.bas | error 85: -pic used when making executable
0 | -o x.o -o y.o -version a.bas | error 292: -o <file> option without corresponding input file, -o x.o
END

for target in win64:win64 win32:win32 linux:linux-x86_64 dos-x86:dos x86_64-w64-mingw32:win64 \
              i686-pc-linux-gnu:linux-x86 js-asmjs:js-asmjs LINUX-aarch64:linux-aarch64; do
    expect 0 "${target#*:}" -target "${target%:*}" -print target
done

while read -r name arguments; do
    expect 0 "$name" -print x $arguments
    [ "$output" = "$name" ] || fail "$arguments: $output"
done <<'END'
a.exe -target win64 a.bas
.exe -target win64
a -target linux a.bas
b.exe -target win64 b.o c.a
liba.a -lib a.bas
libm.so -target freebsd -dll -m m a.bas
a.dll -target win64 -dll a.bas
a.dxe -target dos -dylib a.bas
out.bin -x out.bin a.bas
END

# Response files: words end at blanks outside quotes, whatever ends the lines.
printf -- '\xef\xbb\xbf-target win64\r\n\r\n   \r\n@inner.rsp -x "a '"'"'b.exe"' >outer.rsp
echo '-print x' >inner.rsp
expect 0 "a 'b.exe" @outer.rsp
echo @self.rsp >self.rsp
expect 1 'error 27: Recursion level too deep, @self.rsp' @self.rsp
expect 1 'error 26: File access error, none.rsp' @none.rsp

# An answer that got lost is no success.
for question in -version '-print host'; do
    ! $ZQC $question >/dev/full || { echo "$question: succeeded with a full disk"; exit 1; }
done
