' browser: there are no locks
' A lock belongs to its file number: others are refused, and closing one of them does not end it.
const PLACE = "zq-locks.tmp"
dim as long value = 5
open PLACE for random as #1 len = 4
put #1, 3, value
lock #1, 2 to 3
for k as integer = 1 to 2
  open PLACE for random as #2 len = 4
  err = 0 : lock #2, 3 : print err;
  err = 0 : lock #2, 4 : print err
  close #2
next
unlock #1, 2 to 3
open PLACE for random as #2 len = 4
err = 0 : lock #2, 3 : print err
close

' No record lies so far that its place could not be counted.
open PLACE for random as #1 len = 4
err = 0 : lock #1, &h4000000000000001 : print err
close

' The same for records whose numbers are LONGs
dim as long number = 2
open PLACE for random as #1 len = 4
open PLACE for random as #2 len = 4
lock #1, number to number : err = 0 : lock #2, number : print err;
unlock #1, number to number : err = 0 : lock #2, number : print err
close
kill PLACE

' LOCK WRITE leaves the file to one that writes, and to all that only read.
print open(PLACE for append lock write as #1); open(PLACE for append lock write as #2) <> 0; open(PLACE for input as #3)
close
print open(PLACE for input lock write as #1); open(PLACE for input lock write as #2)
close
kill PLACE
