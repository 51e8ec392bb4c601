' PUT and GET move all of a WSTRING's characters.
const f = "zq-wide.tmp"
dim w as wstring * 10 = "abc", v as wstring * 10
open f for binary as #1
put #1, 1, w
get #1, 1, v
print v; lof(1) mod 9; lof(1) > 9
put #1, 1, w & "de"
get #1, 1, v : print v
close #1
kill f
