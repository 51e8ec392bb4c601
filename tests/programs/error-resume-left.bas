' zqc: -lang qb -ex
' exit: 40
' stderr: runtime error 40
' The procedure that an error has left cannot be gone back to.
DECLARE SUB broken
ON ERROR GOTO h
broken
END
h: PRINT "error"; ERR
RESUME NEXT
SUB broken
  OPEN "no-such-file" FOR INPUT AS #1
END SUB
