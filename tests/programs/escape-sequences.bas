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

' So is a zero, wherever a literal goes: formats and keys have them.
dim file as string = chr(0) & "asm"
sub show(text as string)
    print len(text);
end sub
show !"\0asm"
show !"\0" & file
print file = !"\0asm"; !"PK\0\1" = !"PK\0\2"

' What ends at its first zero itself is compared with the part in front of the literal's, and the room behind a pointer
' is for that part.
dim magic as string * 4 = !"II*\0", z as zstring * 5 = !"II*\0", buffer as zstring * 8 = "1234567"
dim place as zstring ptr = @buffer
print magic = !"II*\0"; z = !"II*\0"; z = left(z, 2) & !"*\0";
select case magic
case !"II+\0" to !"II-\0" : print " wrong";
case !"II*\0" : print " tiff";
end select
*place = !"abc\0" : print buffer[3]; buffer[4];
*place += !"d\0" : print buffer[4]; buffer[5]
