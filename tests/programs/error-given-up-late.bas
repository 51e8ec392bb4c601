' zqc: -lang qb -ex
' exit: 9
' stderr: runtime error 9 at line 6
' Where a RESUME could follow, the program ends when the handler's text does, and not in the next handler.
ON ERROR GOTO first
ERROR 9
PRINT "not reached"
ON ERROR GOTO second
END
first: ON ERROR GOTO 0
IF ERR = 5 THEN RESUME NEXT
PRINT "first"; ERR
second: PRINT "not reached"
RESUME NEXT
