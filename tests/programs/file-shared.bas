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

' A record is read as others have left it: under another number, and, where GET goes on elsewhere, in another program.
extern "C"
  declare function fopen(file as zstring ptr, mode as zstring ptr) as any ptr
  declare function fseek(file as any ptr, place as integer, origin as long) as long
  declare function fputs(text as zstring ptr, file as any ptr) as long
  declare function fclose(file as any ptr) as long
end extern
dim as string * 2 record
open PLACE for random as #1 len = 2
for i as long = 1 to 6 : record = "a" & i : put #1, i, record : next
open PLACE for random as #2 len = 2
get #2, 1, record : print record; " ";
for i as long = 2 to 3
  record = "b" & i : put #1, i, record
  get #2, , record : print record; " ";
next
close
open PLACE for random as #1 len = 2
get #1, 1, record
dim as any ptr other = fopen(PLACE, "r+b")
fseek(other, 8, 0) : fputs("c5", other) : fclose(other)
get #1, 5, record : print record; " ";
other = fopen(PLACE, "r+b")
fseek(other, 10, 0) : fputs("c6", other) : fclose(other)
shell "exit"
get #1, 6, record : print record
close : kill PLACE

open PLACE for random as #1 len = 2
for i as long = 1 to 3
  open PLACE for input encoding "utf-8" as #2
  put #1, lof(2) \ 2 + 1, record
  close #2
next
print lof(1)
close : kill PLACE

' ERR tells how the last statement went, not how an earlier one did. DIR leaves it to be asked for behind.
kill PLACE : print dir(PLACE); err;
open PLACE for output as #1 : print err;
close #1 : kill PLACE : print err

' Zeros may fill up a name, but not hide its ending.
print open(PLACE & chr(0, 0) for output as #1); open(PLACE & chr(0) & ".txt" for input as #2);
close #1 : kill PLACE & chr(0) & ".txt" : print err;
kill PLACE : print err
