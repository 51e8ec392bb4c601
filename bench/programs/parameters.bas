' Arrays of the main program, in procedures that are given them: copied, tripled, and a product of two matrices
const LENGTH = 10000, COPIES = 100000, SIZE = 400
dim shared as long source(1 to LENGTH), target(1 to LENGTH)
dim as ubyte bytes(1 to LENGTH), tripled(1 to LENGTH)
dim shared as double a(1 to SIZE, 1 to SIZE), b(1 to SIZE, 1 to SIZE), c(1 to SIZE, 1 to SIZE)

sub copy(from() as long, into() as long)
    for i as integer = 1 to LENGTH
        into(i) = from(i)
    next
end sub

sub triple(from() as ubyte, into() as ubyte, count as long)
    for i as long = 1 to count
        into(i) = from(i) * 3
    next
end sub

sub multiply(x() as double, y() as double, product() as double)
    for i as integer = 1 to SIZE
        for k as integer = 1 to SIZE
            for j as integer = 1 to SIZE
                product(i, j) += x(i, k) * y(k, j)
            next
        next
    next
end sub

print COPIES;   ' as in any program: from a call on, C compilers know less of where pointers lead
for turn as integer = 1 to COPIES
    source(turn mod LENGTH + 1) = turn
    copy(source(), target())
    bytes(turn mod LENGTH + 1) = turn
    triple(bytes(), tripled(), LENGTH)
next
triple(tripled(), bytes(), LENGTH)
for i as integer = 1 to SIZE
    for j as integer = 1 to SIZE
        a(i, j) = i + j
        b(i, j) = i - j
    next
next
multiply(a(), b(), c())
print target(17); bytes(17); c(18, 5)
