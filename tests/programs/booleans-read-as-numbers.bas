' READ and INPUT # take a boolean into a number as an assignment does.
const f = "zq-booleans.tmp"
dim n as integer, d as double, u as ubyte, b as boolean, s as string
read n, d, u, b, s : print n; d; u; b; " "; s;
read n, d : print n; d
data true, true, true, true, true
data false, (2 < 3)
open f for output as #1 : write #1, true, false, true, true : close #1
open f for input as #1 : input #1, n, d, u, b : close #1 : kill f
print n; d; u; b
print vallng("true"); val("true")
