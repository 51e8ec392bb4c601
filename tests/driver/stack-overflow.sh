# targets: linux-x86_64
# Endless recursion is a run-time error under -e.
# -gen gas64: it ends with a message of its own under -exx, wherever it begins, and blocks need no more than their room.
. "$ROOT/tests/driver/expect.bash"

cat >deep.bas <<'END'
function deep(byval n as integer) as integer
    dim a(0 to 100) as integer
    a(n mod 100) = n
    return deep(n + 1) + a(5)
end function
sub work(byval start as any ptr)
    print deep(1)
end sub
#ifdef THREAD
threadwait(threadcreate(@work))
#elseif defined(EARLY)
sub atstart() constructor
    work(0)
end sub
#elseif defined(LIBRARY)
sub inlibrary cdecl alias "inlibrary" () export
    work(0)
end sub
#else
work(0)
#endif
END
echo 'declare sub inlibrary cdecl alias "inlibrary" () : inlibrary()' >caller.bas

# wine 10 ends Windows programs of the other generators before their handler can run.
is_error() {
    [ "$target" = "$linux" ] || [ "$generator" = gcc ] || return 0
    expect 0 "" -target "$target" -gen "$generator" -e ../deep.bas -x deep.exe
    launch deep.exe 2>errors
    grep -q "runtime error 34" errors || fail "$target: $(cat errors)"
}
with_each_target is_error
rm -r gas64-64

generators='gas64  linux-x86_64  64  win64'
overflow() {
    local option
    for option in "" "-d THREAD" "-d EARLY"; do
        expect 0 "" -target "$target" -gen gas64 -exx $option ../deep.bas -x deep.exe
        launch deep.exe >output
        [ $? = 4 ] || [ "$target" = "$windows" ] || fail "$option: another exit code"
        grep -qx "Aborting : stack overflow ../deep.bas DEEP" output || fail "$target $option: $(cat output)"
    done
}
with_each_target overflow

overflow_in_library() {
    expect 0 "" -target "$linux" -gen gas64 -exx -d LIBRARY -dll ../deep.bas -x libdeep.so
    expect 0 "" -target "$linux" -gen gas64 -p . -l deep ../caller.bas -x caller
    [ "$(LD_LIBRARY_PATH=. ./caller)" = "Aborting : stack overflow ../deep.bas DEEP" ] || fail "in a library"
}
rm -r gas64-64
with_each_generator overflow_in_library

# Coroutines have stacks of their own, which end elsewhere.
cat >switch.c <<'END'
#include <ucontext.h>
static ucontext_t here, there;
static char stack[1 << 18];
void elsewhere(void f(void)) {
    getcontext(&there);
    there.uc_stack.ss_sp = stack;
    there.uc_stack.ss_size = sizeof stack;
    there.uc_link = &here;
    makecontext(&there, f, 0);
    swapcontext(&here, &there);
}
END
cat >coroutine.bas <<'END'
declare sub elsewhere cdecl alias "elsewhere" (byval f as sub cdecl ())
sub work cdecl ()
    print "fine"
end sub
elsewhere(@work)
END
gcc -c switch.c || fail switch.c
expect 0 "" -gen gas64 -exx coroutine.bas switch.o
[ "$(./coroutine)" = fine ] || fail "a coroutine: $(./coroutine)"

# Blocks side by side use the same room, each larger than the one before.
{
    echo 'dim as integer sum'
    for i in {1..100}; do echo "scope : dim as byte b($((i * 3000))) : b($i) = 1 : sum += b($i) : end scope"; done
    echo 'print sum'
} >blocks.bas
share_room() {
    expect 0 "" -target "$target" -gen gas64 -exx ../blocks.bas -x blocks.exe
    [ "$(launch blocks.exe)" = " 100" ] || fail "$target: $(launch blocks.exe)"
}
rm -r gas64-64
with_each_target share_room
