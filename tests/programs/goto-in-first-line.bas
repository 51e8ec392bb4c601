' zqc: -lang qb
GOTO main
SUB show (s$)
  PRINT s$
END SUB
main: t$ = "jumped": show t$
