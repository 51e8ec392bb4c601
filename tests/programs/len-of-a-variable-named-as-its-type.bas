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
