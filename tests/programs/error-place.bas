' zqc: -exx
' exit: 6
' stderr: runtime error 6 at line 17 of error-place.bas()
' A procedure that has ended, or that an error has left, leaves its name behind: the next error is the main program's own.
sub broken()
    error 5
end sub
sub quiet()
end sub
dim as integer errors
on error goto failed
broken()
failed:
errors += 1
if errors = 2 then on error goto 0 else print *erfn; erl
if errors = 2 then print err
quiet() : error 6
