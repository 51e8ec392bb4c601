' zqc: -lang qb
' An argument in parentheses of its own is a copy of the variable.
DECLARE SUB Inc (n AS INTEGER, t AS STRING)
DECLARE FUNCTION Twice% (n AS INTEGER)
DECLARE FUNCTION Half! (x AS SINGLE)
TYPE Pair
    a AS INTEGER
    b AS STRING * 2
END TYPE
DIM n AS INTEGER, t AS STRING, p AS Pair
CALL Inc((n), (t)): PRINT n; t
CALL Inc(n, t): PRINT n; t
Inc n, (t): PRINT n; t
Inc (n), t: PRINT n; t
Inc ((n), t): PRINT n; t
PRINT Twice((n)); n; Twice(n); n
PRINT Half((n)); n      ' the copy becomes what the parameter is
CALL Later((n), n, (p), p)
PRINT n; p.a; p.b
END

SUB Inc (n AS INTEGER, t AS STRING)
    n = n + 1
    t = t + "x"
END SUB
FUNCTION Twice% (n AS INTEGER)
    n = n * 2
    Twice = n
END FUNCTION
FUNCTION Half! (x AS SINGLE)
    x = x / 2
    Half = x
END FUNCTION
SUB Later (a AS INTEGER, b AS INTEGER, p AS Pair, q AS Pair)
    a = 100: b = 200
    p.a = 1: q.b = "ab"
END SUB
