' A call beside an element may resize its array, move what a pointer points to, or lengthen a text: the operation
' asks where the element lies behind the call. The index is taken where it stands, once.
type nibbles
    as ubyte low : 4, high : 4
end type
type cell
    as integer n, low : 4, high : 4
    as string s
    as integer list(any), row(0 to 3)
    as nibbles bytes(0 to 3)
end type
type pair
    as integer x, y
end type
dim shared as integer i, x, g(), grid()
dim shared as string s(), t
dim shared as string * 5 fixed()
dim shared as cell c()
dim shared as pair pairs()
dim shared as cell ptr p, q

' Everything lies elsewhere afterwards, and garbage where it was.
sub moveall()
    dim as integer size = 2 * ubound(g) + 500
    redim preserve g(0 to size), s(0 to size), fixed(0 to size), c(0 to size), pairs(0 to size)
    dim as integer old(0 to 3, 0 to 3), stride = ubound(grid, 2) + 7
    for k as integer = 0 to 3
        for y as integer = 0 to 3 : old(k, y) = grid(k, y) : next
    next
    redim grid(0 to 3, 0 to stride)
    for k as integer = 0 to 3
        for y as integer = 0 to 3 : grid(k, y) = old(k, y) : next
    next
    redim preserve (c(2).list)(0 to 500)
    t += space(5000)
    dim as cell ptr before = p
    p = new cell[size]
    for k as integer = 0 to 3
        p[k] = before[k]
        before[k].n = -99 : before[k].s = "garbage"
    next
    delete[] before
    q = p + 2
    i = 3
end sub
function ten() as integer
    moveall()
    return 10
end function
function mark() as string
    moveall()
    return "!"
end function
sub start()
    redim g(0 to 3), s(0 to 3), fixed(0 to 3), grid(0 to 3, 0 to 3), c(0 to 3), pairs(0 to 3)
    redim (c(2).list)(0 to 3)
    delete[] p
    p = new cell[4]
    q = p + 2
    t = "ABCD"
    for k as integer = 0 to 3
        g(k) = k : s(k) = str(k) : fixed(k) = str(k) : c(2).list(k) = k
        c(k).n = k : c(k).s = str(k) : c(k).high = k : pairs(k).y = k : p[k].n = k : p[k].s = str(k)
        for y as integer = 0 to 3 : grid(k, y) = 10 * k + y : next
    next
    i = 2
end sub
#macro show(statement, result...)
    start()
    statement
    print result;
#endmacro
sub both(n as integer, byref y as integer)
    y += n
end sub
sub extend(byref text as string, n as integer)
    moveall()
    text += str(n)
end sub
function first() byref as integer
    moveall()
    return g(1)
end function
function text(n as integer) byref as string
    if n > ubound(s) then moveall()
    return s(n)
end function
function record(n as integer) byref as cell
    if n > ubound(c) then moveall()
    return c(n)
end function
function couple(n as integer) byref as pair
    if n > ubound(pairs) then moveall()
    return pairs(n)
end function
sub add(n as integer, row() as integer)
    row(1) += n
end sub
sub characters(n as integer, byval z as zstring ptr)
    print *z; n;
end sub

print "numbers";
show(g(i) += ten(), g(2))
show(g(i) = g(i) + ten(), g(3))
show(if g(i) = ten() - 8 then print " same";, g(i) * 2 + ten())
show(grid(1, i) += ten(), grid(1, 2))
show(c(i).n += ten(), c(2).n)
show(c(i).low = ten(), c(3).low)
show(c(i).high += ten(), c(2).high)
show(c(2).list(i) += ten(), c(2).list(2))
show(g(ten() - 10) = g(i), g(0))
show(x = ten() + g(i), x)

print : print "pointers";
show(p[i].n += ten(), p[2].n)
show(q->n += ten(), q->n)
show(x = q->n + ten(), x)
show(*(@q->n) = q->n + ten(), p[2].n)
show(t[i] += ten(), t[2])

print : print "texts ";
show(s(i) += mark(), s(2))
show(p[i].s += mark(), p[2].s)
show(c(i).s += mark(), c(2).s)
show(if mark() = s(1) then print "wrong", s(i) + mark())
show(t = mark() + q->s, t)
show(s(i) = s(1) + mark() + s(1), s(3))

print : print "arguments";
show(both(ten(), g(i)), g(2))
show(both(ten(), q->n), q->n)
show(extend(fixed(i), i), fixed(2))
show(characters(ten(), s(i)), "")
start() : swap g(i), g(ten() - 9) : print g(2); g(1);
start() : swap s(i), s(ten() - 9) : print s(2); s(1);
start() : swap c(i), c(ten() - 9) : print c(2).n; c(1).n

print "descriptors";
show(x = instr(mark() + "2", fixed(2)), x)
show(mid(t, ten() - 8, 1) = fixed(3), left(t, 4))
show(, string(ten() - 7, fixed(1)))
show(add(ten(), c(2).row()), c(2).row(1))
show(add(ten(), c(ten() - 8).row()), c(2).row(1))

print : print "indexes that call";
show(x = grid(2, ten() - 9), x)
show(grid(2, ten() - 9) += 5, grid(2, 1))
show(x = c(2).list(ten() - 9) + ten(), x)
show(x = c(ten() - 8).list(ten() - 9), x)
show(x = *@c(ten() - 8).list(1), x)
show(c(ten() - 8).bytes(ten() - 9).low = 5, c(2).bytes(1).low)
start() : swap x, c(ten() - 8).list(2) : print x

print "returned places";
show(x = first() + ten(), x)
show(first() += ten(), g(1))
show(first() += first(), g(1))
show(record(1).low = ten(), c(1).low)
show(g(ten() - 8) = first(), g(2))
show(, text(1) + mark())
show(, text(1) + text(400) + text(2))
show(if text(1) = text(400) then print "wrong", instr(mark() + "2", text(2)))
show(s(ten() - 9) = text(2), s(1))
show((text(400)) = text(2), s(400))
show(c(ten() - 9) = record(2), c(1).s)
show(pairs(ten() - 9) = couple(2), pairs(1).y)
start() : swap text(1), text(400) : print s(1); s(400);
start() : swap text(1), s(ten() - 8) : print s(1); s(2);
start() : swap record(1), c(ten() - 8) : print c(1).n; c(2).n;
start() : swap first(), g(ten() - 8) : print g(1); g(2)
