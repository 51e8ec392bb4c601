' zqc: -lang qb
' A CALL may come before its SUB, which then must take what was passed.
DEFINT I
X = 1.5
CALL Fits(I, X, "text", 7)
CALL Other(5)
CALL Varying(I)
CALL Varying(X)
SUB Fits (A AS INTEGER, B AS SINGLE, C AS STRING, D AS INTEGER)
END SUB
SUB Other (A) ' error 58: Type mismatch, at parameter 1 (A) of Other() (declared: sub OTHER(as single))
END SUB
SUB Varying (A) ' error 58: Type mismatch, at parameter 1 (A) of Varying() (declared: sub VARYING(as single))
END SUB
