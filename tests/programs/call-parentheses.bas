' In a call statement the first parenthesis belongs to the argument or to the list.
sub f(byval a as integer, byval b as integer = 7)
    print a; b
end sub
f (1)
f (1), 2
f (1) + 2, 3
f (1, 2)
f ((1), (2))
f -1, 2
f (byval 5)
f(((5)))

' A first operand that begins with a parenthesis, or a list in parentheses
dim as integer n = 9
color (n mod 7) + 1, 0: print color() and 15;
color (2), 3: print hex(color());
color (2, 4): print " "; hex(color());
color (, 5): print " "; hex(color())
dim as string old = "zq-name"
open old + ".1" for output as #1: close #1
name (old) + ".1" as old + ".2"
name (old + ".2" as old + ".3")
name (old + ".3"), old + ".4"
print dir(old + "*")
kill old + ".4"
