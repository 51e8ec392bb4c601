' zqc: -lang qb -exx
' stdin: ab
' leaks: what CHR$ had made when the index was refused
' A wrong index is refused before the statement reads: RESUME would read again.
DIM words(1 TO 2) AS STRING * 4
ON ERROR GOTO failed
k = 3
words(k) = words(k) + CHR$(64 + k) + INPUT$(1)
PRINT RTRIM$(words(1))
END
failed:
k = 1
RESUME
