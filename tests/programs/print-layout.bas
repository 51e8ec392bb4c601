' What PRINT and WRITE put around and between items.
dim b as boolean = true
dim d as double = 0.1, f as single = 0.1
print 1; -2; 3.5; "text"; b
print "a", "b", 12345678901234, "c"
print d; f; 1e20; 1e-5; d / 3
print tab(5); "x"; spc(3); "y"
print "abcdef"; tab(3); "z"
print , "c"
write 1, "two", d, b
