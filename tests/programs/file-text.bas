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
