# gcc takes minutes for the pointers of a procedure with thousands of objects, unless it is told to let them be.
. "$ROOT/tests/driver/expect.bash"

program() {
    echo 'type thing : as string text : end type'
    echo 'function same(byval x as thing) as thing : return x : end function'
    echo 'dim as thing x : x.text = "kept"'
    for (( i = 0; i < $1; i++ )); do echo 'x = same(x)'; done
    echo 'print x.text'
}
program 5 >short.bas
program 200 >long.bas
for name in short long; do
    expect 0 "" -O 2 -R $name.bas
    [ "$(./$name)" = kept ] || fail "$name: lost the text"
done
grep -q 'no-tree-pta.* main(' long.c || fail "long.c: gcc analyses all pointers"
! grep -q 'no-tree-pta' short.c || fail "short.c: gcc analyses no pointers"
