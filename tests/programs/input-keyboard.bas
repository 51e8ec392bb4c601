' stdin: 12, "a, b"
' stdin: plain  text, 2.5
' stdin: whole, line
' stdin: cut here
' stdin: a wide line
' INPUT takes items from a line, LINE INPUT all of it.
dim n as integer, s as string, t as string, d as double, l as string
input "first"; n, s
input "", t, d
line input "line: ", l
dim buffer as zstring * 20, p as zstring ptr = @buffer
line input *p, 4
print
print buffer
dim wide as wstring * 20
line input wide
print wide
print n; "["; s; "]["; t; "]"; d; "["; l; "]"; eof(0)
input "", n
print n; err
