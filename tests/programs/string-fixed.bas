' STRING * n: shorter texts end early, longer ones are cut, LSET and RSET fill it.
dim f as string * 5 = "ab"
print "[" & f & "]"; len(f)
lset f = "c" : print "[" & f & "]"
rset f = "1234567" : print "[" & f & "]"
f = "xyz" : print "[" & f & "]"; f = "xyz"
