' zqc: -lang qb -exx
' RESUME works behind a wrong index, too. A statement of several items goes on as a whole, and what has no value is
' neither true nor a turn of a loop.
DECLARE SUB fails (n() AS INTEGER, i AS INTEGER)
DIM n(5) AS INTEGER, s(5) AS STRING, k AS INTEGER
k = 9: n(1) = 1: s(1) = "one"
ON ERROR GOTO h
n(k) = 3: PRINT "assigned"
PRINT "half"; n(k); "rest": PRINT " behind"
PRINT USING "##"; n(1); n(k); 7: PRINT " using"
t$ = "<" + s(k) + s(1) + ">": PRINT "text"; t$
SELECT CASE s(k)
CASE ELSE: PRINT "no case may run"
END SELECT
SELECT CASE 1
CASE n(k) TO 5: PRINT "no such case may run"
CASE 2, n(k): PRINT "no such case may run"
CASE 1: PRINT "case 1"
END SELECT
FOR i% = 1 TO n(k): PRINT "no turn may run": NEXT
ON n(k) GOTO wrong
DO WHILE n(k) = 0: PRINT "no turn may run": LOOP
IF n(k) = 0 THEN PRINT "then" ELSE PRINT "else"
READ n(1), n(k), n(2): PRINT n(1); n(2)
fails n(), k
k = 8: n(k) = 7: PRINT "again"; n(4)
k = 10: REDIM more(1) AS INTEGER  ' the handler moves the array that the loop fills
FOR i% = 0 TO 999: more(i%) = i%: NEXT
PRINT "more"; more(1); more(999)
END
wrong: PRINT "wrong"
h: PRINT "["; ERR; ERL; "]";
IF k = 8 THEN k = 4: RESUME
IF k = 10 THEN REDIM PRESERVE more(999) AS INTEGER: RESUME
RESUME NEXT
DATA 1, 2, 3
SUB fails (n() AS INTEGER, i AS INTEGER)
  ON ERROR GOTO own
  n(i) = 1
  PRINT n(1) + n(UBOUND(n) + 1); "not printed"
  PRINT "end of sub"
  EXIT SUB
own: PRINT "own ";
  RESUME NEXT
END SUB
