# Names in the C text: what other objects, debuggers and assemblers see.
. "$ROOT/tests/driver/expect.bash"

# names TARGET NAME...: the C text of names.bas for the target holds each of them.
names() {
    local target=$1 name
    shift
    expect 0 "warning 47" -target $target -gen gcc -r names.bas  # about R8
    for name; do grep -qE "(^|[^A-Za-z0-9_\$])${name//\$/\\\$}($|[^A-Za-z0-9_\$])" names.c || fail "$target: no $name in the C text"; done
}

cat >names.bas <<'END'
dim shared x as long
dim y as long
extern "c"
    extern import imported as long
end extern
' a register to the assembler
sub r8()
    dim x as long
    scope
        dim x as long = 1
        x += 1
    end scope
    x = imported
end sub
x = 1 : y = 2 : r8()
END

names linux-x86_64 'X$' 'Y$0' 'X$1' 'X$2' 'R8$' imported
names win64 __imp_imported
names win32 _imp__imported

# The dialect that a source chooses itself leaves nothing of the first pass behind.
cat >plain.bas <<'END'
A% = 1 : A$ = "x" : A = 1.5
PRINT A%; A$; A
END
(echo '#lang "qb"'; cat plain.bas) >lang.bas
expect 0 "" -target linux-x86_64 -gen gcc -lang qb -r plain.bas
expect 0 "" -target linux-x86_64 -gen gcc -r lang.bas
diff <(sed s/plain/lang/ plain.c) lang.c || fail "#lang leaves traces in the C text"

# A procedure has one name, whichever arrays its module declares before it.
cat >arrays.bas <<'END'
namespace n
    sub changes(x() as integer) : end sub
    sub reads(x() as const integer) : end sub
end namespace
END
expect 0 "" -target linux-x86_64 -gen gcc -r arrays.bas
for name in _ZN1N7CHANGESER7ZQARRAYIlE _ZN1N5READSER7ZQARRAYIKlE; do
    grep -q "$name" arrays.c || fail "no $name in the C text"
done
