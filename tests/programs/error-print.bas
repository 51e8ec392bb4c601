' zqc: -lang qb -ex
' Text for a file that takes none is an error. RESUME NEXT goes on behind all items, and RESUME prints them.
ON ERROR GOTO h
PRINT #1, "lost"; 1: PRINT "behind"
WRITE #1, "lost", 2: PRINT "behind"
f$ = "zq-print.tmp"
OPEN f$ FOR OUTPUT AS #1: PRINT #1, "kept": CLOSE
OPEN f$ FOR INPUT AS #1: PRINT #1, "lost": LINE INPUT #1, t$: CLOSE: PRINT t$
PRINT #2, "printed "; "late": CLOSE
OPEN f$ FOR INPUT AS #1: LINE INPUT #1, t$: CLOSE: PRINT t$
KILL f$
END
h: PRINT ERR;
IF t$ = "" THEN RESUME NEXT
OPEN f$ FOR OUTPUT AS #2
RESUME
