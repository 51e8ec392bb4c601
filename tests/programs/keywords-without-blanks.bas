' What looks like a suffix behind a keyword can begin the next word: a file number, a literal.
const f = "zq-blanks.tmp"
dim n as integer = 1, s as string, t as string
open f for output as#(n)
print#(n), "data"
write#(n), 5
print# 1, "end"
close#(n)
open f for input as#(n)
line input#(n), s
input#(n), t: print s; t
line input# 1, s: print!"[\t]"; s
close# 1
kill f
print$"a\tb"; 15 and&h07; 1 or&b110
