# Sources that are deep, endless or unreadable: valid ones compile, the others end with one report
. "$ROOT/tests/driver/expect.bash"

times() { python3 -c 'import sys; print(sys.argv[1] * int(sys.argv[2]), end="")' "$@"; }

{ echo 'dim x as double'; echo "print x$(times '^x' 50000)"; } >deep.bas
expect 0 '' -r deep.bas
(ulimit -s 1000 && expect 4 'out of memory' -r deep.bas) || exit 1

{ echo 'dim as integer n'; echo "print n$(times ' + n' 100000)"; } >sum.bas
expect 0 '' -r sum.bas
grep -qE '\({1000}' sum.c && fail 'a sum is nested deeper than C compilers take it'

# Blocks that nest too deep: their header, their end, and the line of the report
while IFS='|' read -r header end line; do
    { times "$header\n" 129; times "$end\n" 129; } | sed 's/\\n/\n/g' >blocks.bas
    expect 1 "blocks.bas($line) error 27: Recursion level too deep" -r blocks.bas
    [ "$(grep -c error <<<"$output")" = 1 ] || fail "more than one report: $output"
done <<'END'
do|loop|129
for i as integer = 1 to 2|if 1 then exit for\nnext|65
if 1 then|elseif 2 then : end if|129
END

{ times 'type t
    as integer n
' 80; times 'end type
' 80; } >types.bas
expect 1 'types.bas(131) error 27: Recursion level too deep' -r types.bas
echo "dim as $(times 'function() as ' 80)integer n" >results.bas
expect 1 'results.bas(1) error 27: Recursion level too deep' -r results.bas

{ echo 'dim as integer n'; echo 'redim a(1) as integer'; echo "redim a(n$(times ' + n' 5000)) as integer"; } >names.bas
expect 0 '' -r names.bas

times '#include "self.bas"
' 10 >self.bas
expect 1 'error 27: Recursion level too deep' -r self.bas

{
    echo '#define a0 +1'
    for i in {1..40}; do echo "#define a$i a$((i - 1)) a$((i - 1))"; done
    echo 'print a40'
} >doubles.bas
expect 1 'error 80: Macro text too long' -r doubles.bas

for depth in 900 1100; do
    { echo '#define add(a) a + 1'; echo 'dim as integer n'; echo "n = $(times 'add(' $depth)n$(times ')' $depth)"
    } >calls$depth.bas
done
expect 0 '' -r calls900.bas
expect 1 'calls1100.bas(3) error 27: Recursion level too deep, expanding: ADD' -r calls1100.bas
[ "$(grep -c error <<<"$output")" = 1 ] || fail "more than one report: $output"

mkfifo pipe.bas
echo 'print undeclared' >pipe.bas &
expect 1 'pipe.bas(1) error 42: Variable not declared, undeclared' -r pipe.bas

echo '#include "/dev/zero"' >zeros.bas
expect 0 '' -r zeros.bas
echo '#include "/proc/self/mem"' >failing.bas
expect 1 'error 26: File access error' -r failing.bas

# When memory runs out, too, nothing stays behind.
for i in {1..200000}; do echo "dim shared as integer v$i"; done >large.bas
[ "$SANITIZED" ] || (ulimit -v 100000 && expect 4 'out of memory' large.bas) || exit 1
[ ! -e large.c ] || fail "large.c is still there"

# No instruction reaches across more than 2 GB of one procedure's variables.
printf 'sub s()\n    dim as byte a(1800000000), b(1800000000)\nend sub\n' >stack.bas
expect 1 'stack.bas() error 50: Array too big, S' -target linux-x86_64 -gen gas64 -c stack.bas

expect 1 'error 24: Invalid data types' -target linux-x86_64 -gen llvm "$ROOT/tests/errors/variadic-types.bas"

echo 'asm nop' >assembly.bas
# LLVM knows nothing of the operand lists that -asm att asks for, and may be missing.
expect 1 '-asm att: with -gen llvm, ASM lines need -asm intel' -target linux-x86_64 -gen llvm -asm att assembly.bas
LLC=$PWD/llc expect 1 "error 91: Executable not found: \"$PWD/llc\"" -target linux-x86_64 -gen llvm assembly.bas
