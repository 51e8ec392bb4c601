# A report shows the line whose number it has, also when the compiler has read on behind its end.
. "$ROOT/tests/driver/expect.bash"

cat >main.bas <<'END'
#macro show?(a)
    print a
#endmacro
#define nothing
#define both(a) a : a
show one
show two nothing
redim
both(show(3)
print four
END
expect 1 "main.bas(6) error 42: Variable not declared, one in 'show one'
main.bas(7) error 42: Variable not declared, two in 'show two nothing'
main.bas(8) error 14: Expected identifier in 'redim'
main.bas(9) error 7: Expected ')', expanding: BOTH in 'both(show(3)'
main.bas(10) error 42: Variable not declared, four in 'print four'" -r main.bas
