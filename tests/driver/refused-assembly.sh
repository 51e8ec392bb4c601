# What the assembler refuses is reported where it stands in the source.
. "$ROOT/tests/driver/expect.bash"

printf 'asm nop\nasm\n    nop\n    nopp\nend asm\n' >'refu\n"$ed.bas'
printf 'sub s naked ()\n    asm nopp\nend sub\ns()\n' >naked.bas
refused() {
    local target debug
    for target in $linux $windows; do
        for debug in "" -g; do
            expect 1 'refu\n"$ed.bas:4: Error: ' -target $target -gen $generator $debug '../refu\n"$ed.bas' -x program
            expect 1 'naked.bas:2: Error: ' -target $target -gen $generator $debug ../naked.bas -x program
        done
    done
    [ ! -e program ] || fail "a program without its assembly"
}
with_each_generator refused
