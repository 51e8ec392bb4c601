' browser: files lie in memory, which ends before 3 GB
' RANDOM and BINARY files: records, positions, strings of fixed length, whole arrays.
type person
  name as zstring * 8
  age as long
end type
const f = "zq-records.tmp"
dim p as person, i as integer, a(1 to 3) as long = {10, 20, 30}, b(1 to 3) as long, s as string
print open(f for random access read as #1); open(f for binary access read as #1); dir(f)   ' nothing is made to be read
open f for random as #1 len = len(p)
for i = 1 to 3
  p.name = "n" & i : p.age = i * 10
  put #1, i, p
next
get #1, 2, p
print p.name; p.age; loc(1); seek(1); lof(1) \ len(p)
s = string(len(p) + 1, "x")             ' does not fit: the next record stays as it is
print put(#1, 2, s) <> 0; seek(1);
get #1, 3, p
print p.age
close #1
open f for binary as #1
put #1, 1, a()
get #1, 1, b()
s = space(4)
print b(3); seek(1)
seek #1, 100
print get(#1, , s) <> 0; eof(1)
i = -1
print get(#1, 1, b(1), i); put(#1, 1, b(1), i); lof(1)
dim row(0 to 1) as person = {("old", 5)}
row(0) = type<person>("new", put(#1, 1, row()))   ' nothing is stored before the array is written
get #1, 1, row() : print row(0).name; row(0).age
close #1
kill f

' A record is written whole, whatever its value fills of it.
const size = 20
open f for random as #1 len = size
for i = 1 to 3
  s = string(size - 5 * i, "x") : put #1, lof(1) \ size + 1, s
next
put #1, 1, a(1)
s = "" : put #1, 2, s
s = space(size * 2) : get #1, 1, s
print lof(1); cvl(s); instr(s, "x")
close #1 : kill f

' Positions may be more than a LONG holds.
dim far as ulong = 3000000000
open f for binary as #1
put #1, far, a(1) : print lof(1); : put #1, far, s : print lof(1); : put #1, far, a() : print lof(1);
get #1, far, i : get #1, far, b() : seek #1, far : print b(3); seek(1)
close #1 : kill f

' A literal is written with the zeros in it.
open f for binary as #1
put #1, , !"PK\3\0\4"
s = space(5) : get #1, 1, s : print lof(1); asc(s, 5)
close #1 : kill f
