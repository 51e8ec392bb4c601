# The routines that a module calls decide what its object asks of the link
. "$ROOT/tests/driver/expect.bash"

echo 'print rnd(1)' >a.bas
echo 'dim shared as double x : x = rnd(1)' >b.bas
expect 0 '' -target win64 -gen gcc -r a.bas b.bas
for code in a.c b.c; do
    grep -q advapi32 $code || fail "$code does not ask for advapi32"
done

# Strings that a statement makes are gone when it ends, and so is what DEALLOCATE gives back.
cat >loop.bas <<'END'
dim s as string, i as integer, block as integer ptr
for i = 1 to 3000000 : s = left("ab" & str(i), 3) & "x" : next
for i = 1 to 3000 : block = allocate(100000) : *block = i : deallocate block : next
print s; len(s)
END
expect 0 '' loop.bas
[ "$([ "$SANITIZED" ] || ulimit -v 200000; ./loop)" = 'ab3x 4' ] || fail "memory is not freed"
