# targets: linux-x86_64 linux-x86 win64
# What only the assembler reads is in another syntax than what is kept for people, and means the same.
. "$ROOT/tests/driver/expect.bash"

for seed in 1 2 3; do python3 "$ROOT/tests/random_programs.py" $seed >random-$seed.bas; done
cp "$ROOT"/tests/programs/{math-functions,object-lifetimes,jump-tables}.bas .
# Intel's syntax takes these for a register and operators, and "?" for nothing at all.
cat >names.bas <<'END'
extern "c"
extern number alias "ax" as long
extern place alias "offset" as long
end extern
dim shared number as long = 3, place as long
sub one alias "not" ()
    place = number + 1
end sub
sub other alias "b?@x" ()
    print place
end sub
dim p as sub() = @other
one()
other()
p()
END

code() { objcopy -O binary --only-section=.text --only-section=.data --only-section=.rodata "$1" "$1.code"; }
compare() {
    local source
    for source in *.bas; do
        expect 0 "" "$@" -w none -c "$source" -o one.o
        code one.o
        mv one.o.code other.code
        expect 0 "" "$@" -w none -R -c "$source" -o one.o
        code one.o
        cmp -s one.o.code other.code || fail "$*: $source"
    done
}
compare -gen gas64 -target linux-x86_64
compare -gen gas64 -target linux-x86_64 -g
compare -gen gas64 -target win64
compare -gen gas -target linux-x86
compare -gen gas -target linux-x86 -g
compare -gen gas -target linux-x86 -fpu sse -vec 2
compare -gen gas -target win32

# Sections of other systems mean nothing there.
expect 0 "" -gen gas -target darwin-x86 -r object-lifetimes.bas
grep -q '^\.constructor' object-lifetimes.asm && ! grep '^\.section \.' object-lifetimes.asm || fail "sections for darwin"

# A file that is kept says what its lines are for.
printf 'sub greet(n as long)\n    print n\nend sub\ngreet(1)\n' >told.bas
while IFS='|' read -r options file text; do
    expect 0 "" $options -g -r told.bas
    grep -qF -- "$text" $file || fail "$options: no $text in $file"
done <<'END'
-gen gas64|told.asm|# ===== Proc begin : GREET =====
-gen gas64|told.asm|# arg N.0
-gen gas -target linux-x86|told.asm|##    print n
-gen llvm|told.ll|; call GREET()
-gen llvm|told.ll|; arg N
END
