' A million lines, written and read again
const PLACE = "lines.txt"
dim as string text
dim as integer letters
open PLACE for output as #1
for i as integer = 1 to 1000000
    print #1, "This is line "; str(i)
next
close #1
open PLACE for input as #1
while not eof(1)
    line input #1, text
    letters += len(text)
wend
close #1
kill PLACE
print letters
