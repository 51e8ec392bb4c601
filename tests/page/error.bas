' Files live in the page's memory, some are given along, and an error is told in the page.
' zqc: -ex -O 2 -Wl --embed-file,error.bas
dim as string text
open "notes.txt" for output as #1
print #1, "a note"
close #1
open "notes.txt" for input as #1
line input #1, text
print text
open "error.bas" for input as #3
line input #3, text
print text
open "missing.txt" for input as #2
print "never"
