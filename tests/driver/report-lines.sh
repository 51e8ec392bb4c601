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

# A procedure that stands below is told from an unknown name, but not where a value is assigned, or where it may be
# no code or have another name.
cat >below.bas <<'END'
print area(2), early.size
print volume(2)
print hidden(2)
length = 3
private function area(n as long) as long
    return n
end function
#if 0
function volume(n as long) as long
end function
#endif
/'
function hidden(n as long) as long
end function
'/
last
sub last()
end sub
function length() as long
    return 3
end function
END
below='(it stands below: move it up, or DECLARE it above)'
expect 1 "below.bas(1) error 42: Variable not declared, area $below in 'print area(2), early.size'
below.bas(2) error 42: Variable not declared, volume in 'print volume(2)'
below.bas(3) error 42: Variable not declared, hidden in 'print hidden(2)'
below.bas(4) error 42: Variable not declared, length in 'length = 3'
below.bas(16) error 42: Variable not declared, last $below in 'last'" -r below.bas

# The text below is read once for all names.
{ seq -f 'print name%.0f(1)' 50000; echo 'function name50000(n as long) as long : return n : end function'; } >names.bas
output=$(timeout 20 "$ZQC" -maxerr inf -r names.bas)
[ $? = 1 ] || fail "thousands of unknown names take too long"
[[ "$output" == *"name50000 $below"* ]] || fail "a procedure far below is not found"

# The other dialects mark the place, whatever a note looks at.
printf 'shared wire\n' >marked.bas
expect 1 "
shared wire
^" -lang qb -r marked.bas
