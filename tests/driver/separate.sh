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
