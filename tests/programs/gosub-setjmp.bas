' zqc: -lang qb -z gosub-setjmp
' Variables keep their values here, too, where RETURN enters the procedure anew.
FOR k% = 1 TO 4: GOSUB s: NEXT: PRINT i%: END
s: i% = i% * 2 + 1: RETURN
