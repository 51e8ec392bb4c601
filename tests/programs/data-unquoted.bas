' zqc: -lang qb
' Items without quotes are texts as they stand.
DATA R&Others, &Howard, A&17, 3 B & B ' a comment
DATA It's, O'Neill 'another
DATA "it's", 5'feet, "a,b:c"'said
DATA say "hi, you" now, "a" "b", ,	tabs	inside	: DATA second
DATA _|_, / \, a_b_, _ ' goes on
    next line, 1, _
    2 /' inner '/ 3
DATA last
DO: READ item$: PRINT "["; item$; "]": LOOP UNTIL item$ = "last"
