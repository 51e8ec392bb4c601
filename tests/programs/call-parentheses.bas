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
