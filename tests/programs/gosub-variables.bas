' zqc: -lang qb
' Variables that a subroutine changes keep their values after RETURN, optimised too.
FOR k% = 1 TO 4: GOSUB s: NEXT: PRINT i%: END
s: i% = i% * 2 + 1: RETURN
