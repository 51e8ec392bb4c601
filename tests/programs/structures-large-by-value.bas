' Large structures by value: in the frame, in memory of the module, behind an index and a reference.
type large
    as ubyte b(0 to 402)
end type
dim shared as large all(0 to 3)
function sum(byval x as large, byval more as long) as long
    dim as long s
    for i as long = 0 to 402: s = s * 3 + x.b(i) + more: next
    return s
end function
sub test(byref r as large, byval n as long)
    dim as large l = r
    dim as large p(0 to 2)
    p(n) = r
    print sum(r, n); sum(l, n); sum(p(n), n); sum(all(n), n); sum(all(2), n)
end sub
for i as long = 0 to 402
    all(1).b(i) = i: all(2).b(i) = i * 3
next
test(all(1), 1)
test(all(2), 2)

' More copies for one call than there are registers for them
function last(byval a as large, byval b as large, byval c as large, byval d as large) as long
    return a.b(402) + b.b(401) * 2 + c.b(402) * 3 + d.b(400) * 4
end function
print last(all(1), all(2), all(2), all(1))
