' stdin: 3
' stdin: 10 20 30 and the rest
' stdin: 40
' stdin: "two
' stdin: lines", 50,
' stdin: 60 70
' stdin: 80 lines follow
' stdin: one
' stdin: two 90
' The console as a file: each INPUT # goes on where the last one has stopped, whatever number it uses. INPUT takes a
' line of its own.
dim as integer count, n, m
dim as string text, rest
open cons for input as #1
input #1, count
for i as integer = 1 to count
    input #1, n
    print n;
next
line input #1, rest
print "["; rest; "]"
input "", n
input #1, text, m
print n; "["; text; "]"; m; eof(1)
input #1, text
input #1, n
close #1
open cons for input as #2
print "["; text; "]"; n; "["; input(1, #2); "]"; eof(2)
input #2, m
print m;
input #2, m
print m;
do until eof(2)     ' what INPUT # has left does not come behind a line of LINE INPUT
    line input text
    print "["; text; "]";
loop
