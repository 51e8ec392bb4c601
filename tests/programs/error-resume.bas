' zqc: -lang qb -ex
' RESUME repeats the statement, RESUME NEXT goes on behind it; an error in between counts once.
DIM tries AS INTEGER
f$ = "no-such-file"
ON ERROR GOTO h
OPEN f$ FOR INPUT AS #1
PRINT "behind"; tries
ERROR 99
PRINT "end"
END
h: tries = tries + 1
PRINT "error"; ERR
IF tries < 3 THEN RESUME
RESUME NEXT
