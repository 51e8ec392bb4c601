' Every form of escape in a literal. A digit behind a number does not join it.
print !"tab\tend"
print !"\65\&h42\x43\&o104\&b1000101"
print !"\0651\&h412"
print !"\"back\\slash\""
print asc( !"\a" )
print asc( !"\l" )
print asc( !"\v" )
print "plain\n"
print $"raw\n"
