' zqc: -lang qb -ex
' exit: 41
' stderr: runtime error 41 (no more data)
' The end of the input, of a file and of the data is an error like others; RESUME NEXT passes over the whole INPUT or READ.
DIM n AS INTEGER
ON ERROR GOTO h
OPEN "zq-ended.tmp" FOR OUTPUT AS #1: PRINT #1, 5: CLOSE #1
OPEN "zq-ended.tmp" FOR INPUT AS #1
INPUT #1, n, t$
PRINT "behind"; n
LINE INPUT #1, t$
CLOSE #1: KILL "zq-ended.tmp"
LINE INPUT t$       ' the runner gives one empty line
INPUT n, t$
LINE INPUT t$
LOCK #7, 1
UNLOCK #7, 1
DATA 1
READ n, t$
PRINT "behind"; n
ON ERROR GOTO 0
READ n
PRINT "not reached"
h: PRINT "error"; ERR; "in line"; ERL
RESUME NEXT
