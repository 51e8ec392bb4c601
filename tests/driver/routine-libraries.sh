# The routines that a module calls decide what its object asks of the link
. "$ROOT/tests/driver/expect.bash"

echo 'print rnd(1)' >a.bas
echo 'dim shared as double x : x = rnd(1)' >b.bas
expect 0 '' -target win64 -gen gcc -r a.bas b.bas
for code in a.c b.c; do
    grep -q advapi32 $code || fail "$code does not ask for advapi32"
done

# Strings are gone with their statement or procedure, and so is what DEALLOCATE and the like give back.
cat >loop.bas <<'END'
function label(number as integer) as string
    dim as string text = space(200) & number
    return text
end function
dim s as string, w as wstring * 9, i as integer, block as integer ptr, image as any ptr, mutex as any ptr, condition as any ptr
for i = 1 to 3000000 : s = left("ab" & str(i), 3) & "x" : next
for i = 1 to 3000000 : w = wstr(i) & "x" : next
for i = 1 to 1000000 : label(i) : next
for i = 1 to 3000 : block = allocate(100000) : *block = i : deallocate block : next
for i = 1 to 3000 : image = imagecreate(200, 200, 1, 32) : imagedestroy image : next
for i = 1 to 5000000 : mutex = mutexcreate : mutexdestroy mutex : next
for i = 1 to 5000000 : condition = condcreate : conddestroy condition : next
print s; w; len(label(0)); image <> 0; mutex <> 0; condition <> 0
END
cat >gosubs.bas <<'END'
SUB greet (n AS LONG)
    GOSUB hello
    EXIT SUB
hello:
    n = n + 1
    RETURN
END SUB
DO UNTIL n& = 3000000: greet n&: LOOP
PRINT n&;
END
expect 0 '' loop.bas
expect 0 '' -lang qb gosubs.bas
[ "$([ "$SANITIZED" ] || ulimit -v 200000; ./gosubs; ./loop)" = ' 3000000 ab3x3000000x 201-1-1-1' ] || fail "memory is not freed"
