' Three equations with three unknowns, solved by a static library of two modules:
'
'     cd examples/matrix
'     zqc -lib matrix.bas solve.bas
'     zqc equations.bas -p .
'
' library: matrix.bas solve.bas
#include "matrix.bi"

sub fill(byref m as Matrix)
    dim as double number
    for row as integer = 0 to m.rows - 1
        for column as integer = 0 to m.columns - 1
            read number
            m.at(row, column) = number
        next
    next
end sub

data  2,  1, -1
data -3, -1,  2
data -2,  1,  2
data  8, -11, -3

dim as Matrix a = Matrix(3, 3), b = Matrix(3, 1), x = Matrix(3, 1)
fill(a)
fill(b)
if solve(a, b, x) then
    print "x, y and z:"
    x.show("  ###.###")
    print "What is left of a * x - b:"
    (a * x - b).show("  ###.###")
end if

' The second equation becomes twice the first.
for column as integer = 0 to 2
    a.at(1, column) = 2 * a.at(0, column)
next
b.at(1, 0) = 2 * b.at(0, 0)
print "Twice the same equation: "; iif(solve(a, b, x), "solved", "no single solution")
