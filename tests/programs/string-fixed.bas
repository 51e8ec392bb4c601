' STRING * n: shorter texts end early, longer ones are cut, LSET and RSET fill it.
dim f as string * 5 = "ab"
print "[" & f & "]"; len(f)
lset f = "c" : print "[" & f & "]"
rset f = "1234567" : print "[" & f & "]"
f = "xyz" : print "[" & f & "]"; f = "xyz"

' Zero bytes are kept, however the text is made, and PUT writes them.
type record
	key as string * 8
end type
dim h as string * 8, r as record, t as string, a(1) as string * 8
sub show(bytes as ubyte ptr)
	for i as integer = 0 to 7 : print bytes[i]; : next : print
end sub
t = "ab" + chr(0) + "cd"
h = t : show @h[0]
h = "ab" + chr(0) + "cd" : show @h[0]
h = mkl(7) + mkl(9) : show @h[0]
h = "ab" : h = h + mkl(7) + "z" : show @h[0]
r.key = t + "e" : a(1) = mkl(7) + "z" : show @r.key[0] : show @a(1)[0]
swap h, a(1) : show @h[0] : show @a(1)[0]
dim w as wstring * 9 = "x" : w = t + "e" : print w

const file = "zq-fixed.tmp"
open file for binary as #1
put #1, , a(1) : put #1, , r.key : print lof(1);
get #1, 1, h : show @h[0]
close #1 : kill file

' Numbers kept as text have zeros, too.
h = mkl(65536) : r.key = mkd(1.5) : print cvl(h); cvd(r.key)
