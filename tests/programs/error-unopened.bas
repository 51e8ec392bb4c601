' zqc: -e
' CLOSE may name a file that is not open, as in an error handler, and GET a record that nobody has written yet. Their
' results tell it all the same.
type Score
    as string * 8 player
    as long points
end type
const scores = "zq-scores.tmp"
dim as Score best

open scores for random as #1 len = len(best)
best.points = 7
get #1, 3, best
print best.points; get(#1, 3, best); close(1); close(1)
kill scores

on error goto missing
open "no-such-file" for input as #1
end 1
missing:
close #1
print err

on error goto unopened
get #1, 3, best
end 2
unopened:
print err
