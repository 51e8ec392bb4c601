# A program ends at once, although a thread waits for a pipe's text and another pipe is still open.
. "$ROOT/tests/driver/expect.bash"

cat >waiting.bas <<'END'
sub listen(unused as any ptr)
    dim as string text
    open pipe "exec sleep 60 2>&1" for input as #1
    line input #1, text
end sub
dim as any ptr listener = threadcreate(@listen)
open pipe "exec sleep 60 2>&1" for input as #2
sleep 200, 1
end 3
END
expect 0 '' waiting.bas
timeout 20 ./waiting
[ $? = 3 ] || fail 'the end waits for a pipe'

# A C library ends with its thread, whose procedure meets closed files.
cat >library.c <<'C'
#include <pthread.h>
#include <stdatomic.h>
static atomic_int ends;
static pthread_t thread;
static void *run(void *procedure) {
    while( !ends ) {}
    ((void (*)(void))procedure)();
    return NULL;
}
void begin(void *procedure) { pthread_create(&thread, NULL, run, procedure); }
__attribute__((destructor)) static void end(void) { ends = 1; pthread_join(thread, NULL); }
C
cat >calledback.bas <<'END'
declare sub begin cdecl alias "begin" (procedure as any ptr)
sub report cdecl ()
    print #1, "report"
end sub
open "report.txt" for output as #1
begin(@report)
END
gcc -shared -fPIC library.c -o liblibrary.so || fail 'no library'
expect 0 '' -e calledback.bas -p . -l library
LD_LIBRARY_PATH=. timeout 20 ./calledback
[ $? = 0 ] || fail 'the end waits for a thread of a C library'
