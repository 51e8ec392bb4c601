DIM SHARED count AS INTEGER
DIM n AS INTEGER
ON ERROR GOTO failed
READ n
OPEN "no-such-file" FOR INPUT AS #1
ERROR 6
GOTO done
failed: count = count + 1
PRINT "error"; ERR
RESUME NEXT
done:
FUNCTION Errors%
    Errors% = count
END FUNCTION
