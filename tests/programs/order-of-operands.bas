' What stands in front of a call is computed before it; a variable by itself is read behind it.
dim shared g as integer, a(0 to 3) as integer
function f() as integer
    g += 1 : a(1) += 1
    return 10
end function
function three(x as integer, y as integer, z as integer) as integer
    return x * 10000 + y * 100 + z
end function
dim i as integer = 1
g = 5 : print g + f(); f() + g
g = 5 : print (g * 3) - f()
g = 5 : print -g + f(); (g = 6) + f()
a(1) = 5 : print a(i) * 2 + f()
g = 5 : print iif(g = 5, g * 2, 0) + f()
g = 5 : print three(g * 2, f(), g * 2)
' Arguments have the value of their turn, from the last to the first.
g = 5 : print three(g, f(), g)
' The place of x op= e is found first, and once.
g = 1 : a(1) = 3 : a(2) = 4 : a(g) *= f() : print a(1); a(2)
type large
    as integer v(0 to 3)
end type
dim shared as large s
function changes() as integer
    s.v(0) += 1
    return s.v(0)
end function
function both(x as integer, byval y as large, z as integer) as integer
    return x * 10000 + y.v(0) * 100 + z
end function
s.v(0) = 5 : print both(changes(), s, s.v(0))
' The place that takes a value is found behind the call that makes it.
function made() as large
    dim block as large
    g += 1
    block.v(0) = g
    return block
end function
dim shared list(0 to 2) as large, counts(0 to 2) as integer
g = 0 : list(g) = made() : print list(0).v(0); list(1).v(0)
g = 0 : counts(g) = f() : print counts(0); counts(1)
' What is converted has the value from before the calls in its target.
dim shared reals(0 to 10) as double, bytes(0 to 10) as ubyte, wide as longint
function widens() as integer
    wide = 100
    return 10
end function
g = 5 : reals(f()) = g : print reals(10);
wide = 5 : bytes(widens()) = wide : print bytes(10);
wide = 5 : bytes(widens()) = cbyte(wide) : print bytes(10);
wide = 5 : print clng(wide) shl clng(widens())
