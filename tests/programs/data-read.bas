' READ converts to the variable's type; RESTORE goes to a label, tables run on into each other.
dim a as integer, b as double, s as string * 4, n as long, z as string
restore t
read a, b, s
print a; b; "["; s; "]"
read n, z
print n; z
read a
print a; err
restore
read a
print a
data 1
t: data 7, 2.5, "abcdef"
data 1e3, "last"
