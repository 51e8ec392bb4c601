' zqc: -lang qb -ex
' exit: 9
' stderr: runtime error 9 at line 17
' The last ON ERROR GOTO 0 of an error handler ends the program with the error, but for a RESUME that follows.
DECLARE SUB quiet
ON ERROR GOTO resumes
ERROR 5
PRINT "resumed"
ON ERROR GOTO leaves
ERROR 6
away:
PRINT "away"
ON ERROR GOTO 0
ON ERROR GOTO ends
ERROR 7
PRINT "resumed"
ERROR 9
PRINT "not reached"
END
resumes: ON ERROR GOTO 0
quiet
GOSUB off
PRINT ERR
RESUME NEXT
off: ON ERROR GOTO 0
RETURN
leaves: GOTO away
ends: IF ERR = 7 THEN RESUME NEXT
ON ERROR GOTO 0
PRINT "not reached"
SUB quiet
ON ERROR GOTO 0
END SUB
