# targets: win64
# What objects and libraries ask of the link, and that no damaged file does harm
. "$ROOT/tests/driver/expect.bash"

make_echo_tool ld
export LD=$PWD/ld

# object NAME WORDS: an object whose information holds the words, written as the assembler takes them
object() {
    printf '.section .zqctinf,"n"\n.ascii "%s"\n' "$2" | "$BUILD/zqc/bin/win64/as" -o "$1" -
}

object plain.o '-l\0foo\0-p\0some dir\0-unknown\0-l\0bar\0'
expect 0 '<-lfoo>' -target win64 plain.o
[[ $output == *'<some dir>'* && $output != *bar* ]] || fail "an unknown word ends the information: $output"

object mt.o '-mt\0-gfx\0'
expect 0 'mt.o() warning 20(3): Object files or libraries with mixed multithreading (-mt) options' -target win64 -w 0 mt.o
[[ $output == *'<-lzqgfxmt>'*'<-lgdi32>'* ]] || fail "runtime: $output"
expect 0 '<-lzqmt>' -target win64 -w 0 -mt mt.o
[[ $output != *warning* ]] || fail "no mixture, but: $output"

object sections.o '\020\001xfoo\0xbar\0\0\003x-mt\0x-lang\0qb\0\0\0'
expect 0 '<-lbar>' -target win64 -w 0 sections.o
[[ $output == *'<-lfoo>'*'<-lzqmt>'* && $output == *'warning 21'* ]] || fail "sections: $output"
expect 0 '<-lzq>' -target win64 -noobjinfo sections.o

# A library names another one, and that one the first.
ar=$BUILD/zqc/bin/win64/ar
object __zq_ct.inf '-l\0second\0'
$ar -rsc libfirst.a __zq_ct.inf plain.o
object __zq_ct.inf '-l\0first\0-l\0third\0'
$ar -rsc libsecond.a __zq_ct.inf
$ar -rsc libhidden.a plain.o __zq_ct.inf
object main.o ''
for arguments in '-l first' libfirst.a '-a libfirst.a'; do
    expect 0 '<-lthird>' -target win64 main.o $arguments
done
expect 0 '<libhidden.a>' -target win64 main.o libhidden.a
[[ $output != *third* ]] || fail "only the first member speaks for a library: $output"

# Every truncation, and every field at its maximum: objects of the other systems go the same way.
python3 - <<'END'
for name in ["sections.o", "plain.o", "libsecond.a"]:
    data = open(name, "rb").read()
    end = data.find(b"first\0-l") + 20 if name.endswith("a") else len(data)
    for at in range(end):
        open(f"cut-{at}-{name[:4]}.o", "wb").write(data[:at])
        open(f"max-{at}-{name[:4]}.o", "wb").write(data[:at] + b"\xff" * 4 + data[at + 4:])
END
"$ZQC" -target win64 -w none cut-*.o max-*.o >/dev/null 2>errors || fail "damaged objects: $(head errors)"

# asked WORDS ARGUMENTS...: the linker gets the words.
asked() { expect 0 "$1" -gen "$generator" -target "$windows" -w 0 "${@:2}" -x p.exe; }
compiled() { expect 0 '' -gen "$generator" -target "$windows" "$@"; }

# What a module asks for stays with its object. A library's first member names what all its modules need.
modules() {
    echo 'print "main"' >main.bas
    printf '#inclib "3dlib"\n#libpath "C:\\lib"\nprint "util"\n' >util.bas
    printf '#inclib "my\\lib""x"\n' >names.bas
    printf '#inclib "foo"\nsub a alias "a" ()\nend sub\n' >a.bas
    compiled -c -m main main.bas util.bas names.bas
    asked '<-l3dlib>' main.o util.o
    [[ $output == *'<C:/lib>'* ]] || fail "folder of libraries: $output"
    asked '<-lmy\lib"x>' main.o names.o

    compiled -lib -mt a.bas
    [ "$("$BUILD/zqc/bin/$windows/ar" t liba.a | tr '\n' ' ')" = '__zq_ct.inf a.o ' ] || fail 'members of liba.a'
    asked 'liba.a' main.bas -l a
    [[ $output == *'<-lfoo>'*'<-lzqmt>'* ]] || fail "liba.a: $output"
}
with_each_generator modules
