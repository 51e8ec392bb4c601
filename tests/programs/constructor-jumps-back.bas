' A jump back to a label in a constructor's first line constructs neither the base nor the fields again.
type base1
    n as integer
    declare constructor()
end type
constructor base1()
    n += 1: print "base"
end constructor
type derived extends base1
    text as string
    declare constructor()
end type
constructor derived()
again:
    text += "x"
    if len(text) < 3 then goto again
end constructor
dim d as derived
print d.text; d.n
