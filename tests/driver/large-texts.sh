# targets: linux-x86_64
# Large texts get memory that the program has had before: what comes from the system is cleared page by page. A library
# leaves the C library's settings to its program.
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
