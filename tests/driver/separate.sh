# Modules compiled one by one, static and dynamic libraries
. "$ROOT/tests/driver/expect.bash"

# build ARGUMENTS...: zqc writes what they ask for, and prints nothing.
build() { expect 0 '' -gen "$generator" "$@"; }

main_needs_its_option() {
    build -target "$linux" -c main.bas
    expect 1 'undefined reference to `main' -target "$linux" main.o
}

# Modules beside the main one run first.
order_of_modules() {
    echo 'print "second"' >second.bas
    build -target "$linux" main.bas second.bas
    [ "$(launch main | tr '\n' ' ')" = 'second main ' ] || fail "two modules: $(launch main)"
    build -target "$linux" -m second main.bas second.bas -x swapped
    [ "$(launch swapped | tr '\n' ' ')" = 'main second ' ] || fail "-m second: $(launch swapped)"
    mkdir one two
    cp main.bas one/x.bas
    cp second.bas two/x.bas
    build -target "$linux" one/x.bas two/x.bas
    [ "$(launch one/x | tr '\n' ' ')" = 'second main ' ] || fail "modules of one name: $(launch one/x)"

    # Only in the second an error of a handler ends the program.
    printf 'dim n as integer\non error goto h\nerror 5\nh: n += 1 : if n < 3 then error 6\nprint "third"\n' >third.bas
    build -target "$linux" -lang qb -e -c second.bas
    build -target "$linux" -c third.bas
    build -target "$linux" main.bas second.o third.o -x checked
    [ "$(launch checked | tr '\n' ' ')" = 'second third main ' ] || fail "a module with -e, one without: $(launch checked)"
}

# Only a module that was compiled earlier draws.
module_that_draws() {
    cat >drawn.bas <<'BAS'
function drawn() as long
    screenres 9, 9, 8
    pset (4, 4), 7
    return point(4, 4)
end function
BAS
    printf 'declare function drawn() as long\nend iif(drawn() = 7, 7, 1)\n' >asks.bas
    build -target "$linux" -c drawn.bas
    build -target "$linux" asks.bas drawn.o
    launch asks
    [ $? = 7 ] || fail 'a module that draws'
}

# A dynamic library runs its code when it is loaded.
dynamic_libraries() {
    build -target "$linux" -dll util.bas -x libutil.so -nolib 3dlib
    printf '#include <dlfcn.h>\nint main(void) { return !dlopen("./libutil.so", RTLD_NOW); }\n' | $cc -x c -o load - -ldl
    [ "$(launch load)" = util ] || fail 'loading libutil.so'
    printf 'print "before"\ndylibfree dylibload("./libutil.so")\nprint "after"\n' >unload.bas
    build -target "$linux" unload.bas
    [ "$(launch unload | tr '\n' ' ')" = 'before util after ' ] || fail "unloading libutil.so: $(launch unload)"

    # Two plug-ins, loaded again and again. Each destroys its static object.
    cat >plugin.bas <<'BAS'
type noted
    as long number
    declare destructor
end type
destructor noted
    print number;
end destructor
sub remember
    static as noted one
    one.number += 1
end sub
remember
BAS
    build -target "$linux" -dll plugin.bas -x 0.so
    cp 0.so 1.so
    cat >host.bas <<'BAS'
dim as any ptr plugins(1)
for i as integer = 1 to 60
    if plugins(i and 1) then dylibfree plugins(i and 1)
    plugins(i and 1) = dylibload("./" & (i and 1) & ".so")
    if plugins(i and 1) = 0 then end 1
next
BAS
    build -target "$linux" host.bas
    [ "$(launch host)" = "$(printf ' 1%.0s' {1..60})" ] || fail "plug-ins that are loaded again: $(launch host)"

    # Many at once. The stack checks of gas64 allow only some.
    [ "$generator" != gas64 ] || return 0
    build -target "$linux" -exx -O 1 -dll plugin.bas -x 0.so
    for i in {1..40}; do cp 0.so "$i.so"; done
    printf 'for i as long = 1 to 40 : if dylibload("./" & i & ".so") = 0 then end i\nnext\n' >many.bas
    build -target "$linux" many.bas
    launch many >/dev/null || fail "plug-in $?"
}

# All threads of a program may call its libraries.
library_called_by_threads() {
    cat >logs.bas <<'BAS'
sub begin() export
    open "lines.txt" for output as #1
end sub
sub note(byval n as long) export
    print #1, "a line with its number " & n
end sub
sub finish() export
    close #1
end sub
BAS
    cat >threads.bas <<'BAS'
#inclib "logs"
declare sub begin() : declare sub note(byval n as long) : declare sub finish()
sub work(p as any ptr)
    for n as long = 1 to 5000 : note(n) : next
end sub
dim as any ptr t(3)
begin()
for i as integer = 0 to 3 : t(i) = threadcreate(@work) : next
for i as integer = 0 to 3 : threadwait(t(i)) : next
finish()
BAS
    build -target "$linux" $([ "$bits" = 32 ] || echo -pic) -c logs.bas
    build -target "$linux" -dll logs.o -x liblogs.so
    build -target "$linux" threads.bas
    LD_LIBRARY_PATH=. launch threads
    [ "$(grep -c '^a line with its number [0-9]*$' lines.txt)" = 20000 ] || fail 'a library that threads call'
}

# The program and the library have a runtime each, and so do their errors; each calls its own procedures.
runtimes_of_libraries() {
    cat >guard.bas <<'BAS'
function result() as integer
    function = 2
end function
function guarded alias "guarded" () as integer export
    dim as integer missing
    on error goto failed
    read missing
    function = result()
    exit function
failed:
    resume next
end function
BAS
    cat >guarded.bas <<'BAS'
#inclib "guard"
declare function guarded alias "guarded" () as integer
function result() as integer
    return 3
end function
on error goto failed
print guarded(); result()
failed:
BAS
    build -target "$linux" -lang zqlite -ex -dll guard.bas
    build -target "$linux" -e guarded.bas
    [ "$(LD_LIBRARY_PATH=. launch guarded)" = ' 2 3' ] || fail "a dynamic library: $(LD_LIBRARY_PATH=. launch guarded)"
}

# COMMON and EXTERN variables are the same in every module, whichever generators wrote it; others belong to theirs.
# And modules return each other objects.
shared_variables() {
    cat >shared.bas <<'BAS'
dim shared own as long
common shared all as long
common shared list() as string
extern there as long
extern here as longint
dim shared here as longint = 20
declare sub change()
#include "person.bi"
own = 1 : all = 2
redim list(1 to 2) : list(2) = "kept"
change()
print own; all; " "; list(2); ubound(list, 2); there; here
print older("Ada", 30).age; " "; older("Ida", 5).first
BAS
    cat >person.bi <<'BAS'
type person
    as string first
    as long age
end type
declare function older(byval first as string, byval age as long) as person
BAS
    cat >change.bas <<'BAS'
#include "person.bi"
function older(byval first as string, byval age as long) as person
    dim p as person
    p.first = first : p.age = age + 1
    return p
end function
dim shared own as long
common shared all as long
common shared list() as string
extern there as long
extern here as longint
dim shared there as long = 30
sub change()
    own = 5 : all += 5
    list(2) &= "!"
    redim preserve list(1 to 3)
    there += 1 : here += 1
end sub
BAS
    local first second
    while read -r first second; do
        expect 0 '' -target "$linux" -gen "$first" -c -m shared shared.bas
        expect 0 '' -target "$linux" -gen "$second" -c change.bas
        build -target "$linux" shared.o change.o -x shared
        [ "$(launch shared)" = $' 1 7 kept!-1 31 21\n 31 Ida' ] || fail "modules of $first and $second: $(launch shared)"
    done <<<"$generator gcc
gcc $generator"
}

# Behind OPTION PRIVATE another module may have a procedure of the same name.
private_procedures() {
    printf '#lang "zqlite"\noption private\nsub tell()\nprint "old"\nend sub\ntell\n' >old.bas
    printf 'sub tell()\nprint "new"\nend sub\ntell\n' >new.bas
    build -target "$linux" new.bas old.bas
    [ "$(launch new | tr '\n' ' ')" = 'old new ' ] || fail "OPTION PRIVATE: $(launch new)"
}

separate() {
    echo 'print "main"' >main.bas
    printf '#inclib "3dlib"\nprint "util"\n' >util.bas
    main_needs_its_option
    order_of_modules
    dynamic_libraries
    module_that_draws
    library_called_by_threads
    runtimes_of_libraries
    shared_variables
    private_procedures
}
with_each_generator separate
