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

' ESC itself is a character like others, in every kind of literal.
const escaped = !"\n\65"
dim shared text as zstring * 8 = escaped
dim item as string
data !"[", ""
print len("[0m"); len(escaped); asc(escaped, 3); asc(escaped, 4); len(!"\u0041"); len(text); text = $"" + !"\nA"
read item : print len(item); : read item : print len(item); " "; !"" = chr(27)
