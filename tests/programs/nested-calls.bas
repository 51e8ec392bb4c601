' Arguments of nested calls keep their order, also beside a large result.
type BIG
    v(0 to 9) as integer
end type
function make(byval seed as integer) as BIG
    dim as BIG b
    for i as integer = 0 to 9
        b.v(i) = seed + i
    next
    return b
end function
function h(byval c as integer) as integer
    print "h";
    return c * 2
end function
function g(byref s as string, byval c as integer) as string
    print "g";
    return s & c
end function
function f(byval a as integer, byref s as string, byval b as BIG, byval d as integer) as string
    print "f"
    return a & "," & s & "," & b.v(0) & "," & b.v(9) & "," & d
end function
print f(1, g("b", h(21)), make(h(5)), 4)
