# Modules compiled one by one, static and dynamic libraries
. "$ROOT/tests/driver/expect.bash"

make_echo_tool echo-tool
echo 'print "main"' >main.bas
printf '#inclib "3dlib"\n#libpath "C:\\lib"\nprint "util"\n' >util.bas

# What a module asks for stays with its object.
expect 0 '' -target win64 -c -m main main.bas
expect 0 '' -target win64 -c util.bas
LD=$PWD/echo-tool expect 0 '<-l3dlib>' -target win64 main.o util.o -x p.exe
[[ $output == *'<C:/lib>'* ]] || fail "folder of libraries: $output"
printf '#inclib "my\\lib""x"\n' >names.bas
expect 0 '' -target win64 -c names.bas
LD=$PWD/echo-tool expect 0 '<-lmy\lib"x>' -target win64 main.o names.o -x p.exe

# Without -m, an object has no main procedure.
expect 0 '' -target linux -c main.bas
expect 1 'undefined reference to `main' -target linux main.o

# A static library for Windows names what it needs in its first member.
printf '#inclib "foo"\nsub a alias "a" ()\nend sub\n' >a.bas
expect 0 '' -target win64 -lib -mt a.bas
[ "$("$BUILD/zqc/bin/win64/ar" t liba.a | tr '\n' ' ')" = '__zq_ct.inf a.o ' ] || fail 'members of liba.a'
LD=$PWD/echo-tool expect 0 'liba.a' -target win64 -w 0 main.bas -l a
[[ $output == *'<-lfoo>'*'<-lzqmt>'* ]] || fail "liba.a: $output"

# Modules beside the main one run first; a dynamic library runs its code when it is loaded.
echo 'print "second"' >second.bas
expect 0 '' -target linux main.bas second.bas
[ "$(./main | tr '\n' ' ')" = 'second main ' ] || fail "two modules: $(./main)"
expect 0 '' -target linux -m second main.bas second.bas -x swapped
[ "$(./swapped | tr '\n' ' ')" = 'main second ' ] || fail "-m second: $(./swapped)"
mkdir one two
cp main.bas one/x.bas
cp second.bas two/x.bas
expect 0 '' -target linux one/x.bas two/x.bas
[ "$(one/x | tr '\n' ' ')" = 'second main ' ] || fail "modules of one name: $(one/x)"

expect 0 '' -target linux -dll util.bas -x libutil.so -nolib 3dlib
printf '#include <dlfcn.h>\nint main(void) { return !dlopen("./libutil.so", RTLD_NOW); }\n' | gcc -x c -o load - -ldl
[ "$(./load)" = util ] || fail 'loading libutil.so'
printf 'print "before"\ndylibfree dylibload("./libutil.so")\nprint "after"\n' >unload.bas
expect 0 '' -target linux unload.bas
[ "$(./unload | tr '\n' ' ')" = 'before util after ' ] || fail "unloading libutil.so: $(./unload)"

# The program and the library have a runtime each, and so do their errors; each calls its own procedures.
cat >guard.bas <<'BAS'
function result() as integer
    return 2
end function
function guarded alias "guarded" () as integer export
    on error goto failed
    error 7
failed:
    return result()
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
expect 0 '' -target linux -e -dll guard.bas
expect 0 '' -target linux -e guarded.bas
[ "$(LD_LIBRARY_PATH=. ./guarded)" = ' 2 3' ] || fail "a dynamic library: $(LD_LIBRARY_PATH=. ./guarded)"

# COMMON variables and arrays are the same in every module, others belong to theirs.
cat >shared.bas <<'BAS'
dim shared own as long
common shared all as long
common shared list() as string
declare sub change()
own = 1 : all = 2
redim list(1 to 2) : list(2) = "kept"
change()
print own; all; " "; list(2); ubound(list, 2)
BAS
cat >change.bas <<'BAS'
dim shared own as long
common shared all as long
common shared list() as string
sub change()
    own = 5 : all += 5
    list(2) &= "!"
    redim preserve list(1 to 3)
end sub
BAS
expect 0 '' -target linux shared.bas change.bas
[ "$(./shared)" = ' 1 7 kept!-1' ] || fail "COMMON: $(./shared)"
