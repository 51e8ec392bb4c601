' zqc: -lang qb
' Items without quotes are texts as they stand.
DATA R&Others, &Howard, A&17, 3 B & B ' a comment
DATA last
DO: READ item$: PRINT "["; item$; "]": LOOP UNTIL item$ = "last"
