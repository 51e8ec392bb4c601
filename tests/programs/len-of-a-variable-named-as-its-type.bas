' LEN and SIZEOF take "score." for the variable where one is visible, else for the type.
type Score
	name as string
	points(1 to 3) as integer
	n as long
end type
dim score as Score
score.name = "Ada"
print len(score.name); len(score.points(1)) = sizeof(integer); sizeof(score.n); len(score) = sizeof(Score)
sub elsewhere()
	print len(score.name) = sizeof(string); sizeof(score.n)
end sub
elsewhere()

' A text has its own length beside an ENUM of its name.
enum Kind : plain : end enum
sub show(kind as string)
	print len(kind)
end sub
show "abc"

' PEEK reads through a pointer, and a text that a SUB can't see leaves it the ENUM's size.
dim size as string
enum Size : small : end enum
namespace Files
	sub first(kind as ubyte ptr)
		print peek(kind); len(Size) = sizeof(integer)
	end sub
end namespace
Files.first strptr("A")
