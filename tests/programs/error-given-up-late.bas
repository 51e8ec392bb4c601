' zqc: -lang qb -ex
' exit: 9
' stderr: runtime error 9 at line 6
' Where a RESUME could follow, the program ends when the handler's text does, and not in the next handler.
ON ERROR GOTO first
ERROR 9
PRINT "not reached"
ON ERROR GOTO second
END
first: SELECT CASE ERR
CASE 9: ON ERROR GOTO 0
CASE 5: RESUME NEXT
END SELECT
PRINT "first"; ERR
second: PRINT "not reached"
RESUME NEXT
