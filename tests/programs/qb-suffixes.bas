' zqc: -lang qb
' One name with several suffixes is several variables; what newer dialects reserve is free here.
DEFINT I-K
DEFSTR S
A% = 1: A$ = "text": A = 1.5: A& = 70000
PRINT A%; A$; A; A&
I = 2.6: S = "by letter": X = 2.5
PRINT I; S; X
LEFT = 3: MID% = 4
MID = (LEFT + 6) / 2: PRINT MID
PRINT LEFT; MID%; LEFT$("abc", 2); MID$("abc", 2)
NEW = 5
PRINT NEW
DIM B(3) AS INTEGER, B$
B(1) = 7: B$ = "b"
PRINT B(1); B$
PRINT LEN(0.0174533); LEN(0.01745331); 0.0174533 * 3
Y = 255: N = 1
PRINT Y AND&H0F; Y AND&17; Y AND 3&
OPEN "zq-suffix.tmp" FOR OUTPUT AS#(N): PRINT#(N), "data": CLOSE#(N)
OPEN "zq-suffix.tmp" FOR INPUT AS #1: LINE INPUT#(1), A$: CLOSE#1
KILL "zq-suffix.tmp"
PRINT A$
