' Wide texts end where they do at every address that a packed record gives them.
type one field = 1
	number as ubyte
	text as wstring * 30
end type
type two field = 2
	number as short
	text as wstring * 30
end type
dim a(3) as one, b(3) as two, n as integer, text as string
for i as integer = 0 to 3
	for length as integer = 0 to 29
		text = left("abcdefghijklmnopqrstuvwxyz1234", length)
		a(i).text = text : b(i).text = text
		if len(a(i).text) = length andalso a(i).text = text andalso a(i).text & "!" = text & "!" then n += 1
		if len(b(i).text) = length andalso b(i).text = text andalso ucase(b(i).text) = ucase(text) then n += 1
	next
next
print n
