' zqc: -lang qb -ex
' Text for a file that takes none is an error. RESUME NEXT goes on behind all items, and RESUME prints them.
DECLARE FUNCTION Fails% ()
ON ERROR GOTO h
PRINT #1, "lost"; 1: PRINT "behind"
WRITE #1, "lost", 2: PRINT "behind"
f$ = "zq-print.tmp"
OPEN f$ FOR OUTPUT AS #1: PRINT #1, "kept": CLOSE
OPEN f$ FOR INPUT AS #1: PRINT #1, "lost": LINE INPUT #1, t$: CLOSE: PRINT t$
PRINT #2, "printed "; "late": CLOSE
OPEN f$ FOR INPUT AS #1: LINE INPUT #1, t$: CLOSE: PRINT t$
KILL f$
PRINT USING "##, "; 1; Fails%; 3
END
h: PRINT ERR;
IF t$ = "" THEN RESUME NEXT
OPEN f$ FOR OUTPUT AS #2
RESUME

' Nothing of its own has begun there, and the USING around it goes on.
FUNCTION Fails%
  ON ERROR GOTO own
  PRINT #1, USING "lost #"; 1
  Fails% = 2
  EXIT FUNCTION
own: RESUME NEXT
END FUNCTION
