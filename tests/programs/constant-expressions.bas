' Precedence, and built-in functions that are worked out while compiling
#assert -2 ^ 2 = -4
#assert 2 ^ 3 ^ 2 = 64
#assert 7 \ 2 * 2 = 1
#assert 10 mod 3 * 2 = 4
#assert 5 mod 3 \ 2 = 0
#assert (1 shl 2 + 1) = 5
#assert not 1 = 2
#assert (not 1 and 2) = 2
#assert 3 = 3 = -1
#assert "a" & 1 + 2 = "a3"
#assert asc(chr(200)) = 200
#assert typeof(asc("A")) = typeof(ulong)
#assert asc("ABC", 3) = 67 and asc("ABC", 4) = 0 and asc("ABC", 0) = 0
#assert len(chr(34, 92, 10)) = 3
#assert cvl("AAAA") = &h41414141
#assert iif(0, 1, 2) = 2
#assert 1e400 > 1e308 and 1e-400 = 0
#assert typeof(integer) = typeof(cint(1)) and undeclared = "UNDECLARED" and print = print
print "ok"
