' Two users of one file: what is appended stays behind the other's text, and going back reads what is there by then.
const PLACE = "zq-shared.tmp"
dim as string text
open PLACE for append as #1
open PLACE for append as #2
print #1, "first" : close #1
print #2, "second" : close #2

open PLACE for input as #1
do until eof(1) : line input #1, text : print text; " "; : loop
open PLACE for binary as #2
put #2, 1, "FIRST" : close #2
seek #1, 1
line input #1, text : print text
close #1
kill PLACE

' ERR tells how the last statement went, not how an earlier one did.
kill PLACE : print err;
open PLACE for output as #1 : print err;
close #1 : kill PLACE : print err

' Zeros may fill up a name, but not hide its ending.
print open(PLACE & chr(0, 0) for output as #1); open(PLACE & chr(0) & ".txt" for input as #2);
close #1 : kill PLACE & chr(0) & ".txt" : print err;
kill PLACE : print err
