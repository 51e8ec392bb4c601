' zqc: -lang qb
' Variables that a subroutine changes keep their values after RETURN, optimised too.
FOR k% = 1 TO 4: GOSUB s: NEXT: PRINT i%
' Loops stand right behind GOSUB.
DIM t%(3): t%(1) = 1: t%(2) = 2: t%(3) = 3
GOSUB show
FOR i% = 1 TO 2
  FOR j% = i% + 1 TO 3
    IF t%(j%) > t%(i%) THEN SWAP t%(i%), t%(j%)
  NEXT
NEXT
GOSUB show: END
s: i% = i% * 2 + 1: RETURN
show: PRINT t%(1); t%(2); t%(3): RETURN
