' zqc: -lang qb
10 REM Every line of a program has a number, those of its blocks too
20 FOR x = 1 TO 3
30 SELECT CASE x
40 REM nothing yet
50 CASE 1
60 PRINT "one"
70 CASE 2: PRINT "two"
80 CASE ELSE
90 GOTO 110
100 END SELECT
110 NEXT
120 IF x = 4 THEN
130 PRINT "end"
140 END IF
150 END REM of the program
