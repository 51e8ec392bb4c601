# targets: linux-x86_64
# Large texts get memory that the program has had before: what comes from the system is cleared page by page. Memory
# that a program no longer needs goes back. A library without large texts leaves the C library's settings alone.
. "$ROOT/tests/driver/expect.bash"
[ "$SANITIZED" ] && exit  # memory comes from elsewhere

cat >texts.bas <<'END'
declare function getrusage cdecl alias "getrusage" (who as long, usage as any ptr) as long
enum : FAULTS = 8 : end enum
dim as integer usage(17)
dim as string s = string(280000, "a")
for i as integer = 1 to 1000
    s = left(s, i - 1) + " and" + mid(s, i + 4)
next
getrusage 0, @usage(0)
print len(s); usage(FAULTS) < 10000
END
expect 0 '' texts.bas
[ "$(launch ./texts)" = ' 280000-1' ] || fail "each text has new memory"

cat >memory.bas <<'END'
function isgivenback() as boolean
    const PAGE = 4096, FEW = 20000000
    dim as integer all, resident
    open "/proc/self/statm" for input as #1
    input #1, all, resident
    close #1
    return resident * PAGE < FEW
end function

const TEXTS = 100, THREADS = 8
sub work(unused as any ptr)
    dim as string text(1 to TEXTS)
    for i as integer = 1 to TEXTS
        text(i) = string(90000, "a")
    next
end sub
dim as any ptr thread(1 to THREADS)
for i as integer = 1 to THREADS : thread(i) = threadcreate(@work) : next
for i as integer = 1 to THREADS : threadwait thread(i) : next
print isgivenback();

sub readnotes()
    dim as string text(1 to TEXTS), note(1 to TEXTS)
    for i as integer = 1 to TEXTS
        text(i) = string(1000000, "a")
        note(i) = mid(text(i), i, 50)
    next
    erase text
    print isgivenback()
end sub
readnotes
END
expect 0 '' memory.bas
[ "$(launch ./memory)" = truetrue ] || fail "a program keeps memory that it gave back"

echo 'sub nothing cdecl alias "nothing" () export : end sub' >library.bas
cat >host.c <<'END'
#include <malloc.h>
#include <stdlib.h>
void nothing(void);
int main(void)
{
    nothing();
    void *volatile block = malloc(1 << 20);
    return mallinfo2().hblks != 1 || !block;
}
END
expect 0 '' -dll library.bas
gcc host.c -L. -llibrary -Wl,-rpath,. -o host && launch ./host || fail "a library has changed its program's settings"
