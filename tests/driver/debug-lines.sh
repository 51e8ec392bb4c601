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
