' zqc: -exx
' exit: 6
' stderr: runtime error 6 at line 15 of error-place.bas()
' An error that has left a procedure leaves its name behind, too: the next one is the main program's own.
sub broken()
    error 5
end sub
dim as integer errors
on error goto failed
broken()
failed:
errors += 1
if errors = 2 then on error goto 0 else print *erfn; erl
if errors = 2 then print err
error 6
