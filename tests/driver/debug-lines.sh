# -g: debuggers find the source's lines, and those of included files.
. "$ROOT/tests/driver/expect.bash"
mkdir sub
printf 'sub included()\n    print 1\nend sub\n' >sub/part.bi
printf '#include "sub/part.bi"\nfunction twice(n as long) as long\n    return n * 2\nend function\nincluded()\nprint twice(2)\n' >debug.bas
for generator in gcc llvm; do
    expect 0 '' -gen $generator -g -c debug.bas
    lines=$(objdump --dwarf=decodedline debug.o | awk '$3 ~ /^0/ { print $1 ":" $2 }')
    for line in part.bi:2 debug.bas:3 debug.bas:5 debug.bas:6; do
        [[ $lines == *$line* ]] || fail "-gen $generator: no $line in the object"
    done
done

# Nothing of a source's name or of its lines becomes code of another language: here they would end a comment, or go on
# with it on the next line.
name=$'line\n.err\nfeed.bas'
printf 'for i as long = 1 to 2 %b\nscope %b\n%b\nend scope\nnext\n' \
    "' a\\\\\\\\\t" "' b?\077/" "asm nop\nprint i; len(__FILE__) ' $(printf %140s x)\xe2\x80\xae" >"$name"
silent() {
    local keep
    for keep in "" -R; do
        expect 0 "" -target $linux -gen $generator -g $keep "../$name" -x program
        [ "$(launch program)" = $' 1 21\n 2 21' ] || fail "$(launch program)"
    done
}
with_each_generator silent
