' PRINT #, WRITE #, INPUT #, LINE INPUT #, EOF, APPEND.
const f = "zq-text.tmp"
dim s as string, t as string, n as integer, d as double
open f for output as #1
print #1, 12; 2.5
write #1, "a,b", 3
print #1, "whole, line"
close #1
open f for append as #1
print #1, "last";
close #1
open f for input as #1
input #1, n, d
input #1, s, n
line input #1, t
print n; d; "["; s; "]["; t; "]"; eof(1)
line input #1, t
print t; eof(1); lof(1) > 0
close
kill f
print open(f for input as #1) <> 0; freefile; open cons(for output, as #1)

' Numbers that PRINT # wrote side by side, and on lines of some width.
dim as double x, y, z
close
open f for output as #1
print #1, 5; -3; 7
print #1, -1.5e-30; -2e+20; 4
write #1, -1, +2
width #1, 10
print #1, 12345; 67890; "abcdefg"
print #1, 123456789012
print #1, 1; 2; 3; 4; 5
close #1
open f for input as #1
for i as integer = 1 to 2
  input #1, x, y, z : print x; y; z
next
input #1, x, y : print x; y
do until eof(1)
  line input #1, s : print "["; s; "]";
loop
print
close #1
kill f
