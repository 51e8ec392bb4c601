' zqc: -lang qb
10 n = n + 1: s$ = s$ + "x"
20 IF n < 3 THEN 10
30 PRINT s$       ' the jump back keeps the text, which the first line's label is younger than
