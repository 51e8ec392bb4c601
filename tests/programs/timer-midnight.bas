' zqc: -lang qb
' A time kept in a SINGLE is never later than the next one: only midnight is.
DIM i AS LONG, late AS LONG, t AS SINGLE
FOR i = 1 TO 20000
    t = TIMER
    IF TIMER < t THEN late = late + 1
NEXT
PRINT late < 2
