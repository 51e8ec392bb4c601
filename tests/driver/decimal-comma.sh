# Numbers have a point, whatever the C library's locale wants.
. "$ROOT/tests/driver/expect.bash"
localedef -i de_DE -f UTF-8 ./de_DE.UTF-8 2>/dev/null || exit 0    # this system has no sources of locales

cat >comma.bas <<'E'
extern "c"
	declare function setlocale(category as long, locale as zstring ptr) as zstring ptr
	declare function strtod(text as zstring ptr, rest as zstring ptr ptr) as double
end extern
const LC_ALL = 6, PI = "3.14159265358979323846264338327950288"
dim d as double, smallest as double = 4.9406564584124654e-324
setlocale(LC_ALL, "de_DE.UTF-8")
read d : print strtod("1,5", 0); d; val(PI); val("9007199254740993." & string(20, "0") & "1"); smallest
data PI
E
expect 0 '' comma.bas
printed=$(LOCPATH=$PWD ./comma)
[ "$printed" = ' 1.5 3.141592653589793 3.141592653589793 9007199254740994 4.940656458412465e-324' ] || fail "$printed"
