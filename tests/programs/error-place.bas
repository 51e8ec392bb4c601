' zqc: -exx
' exit: 6
' stderr: runtime error 6 at line 25 of error-place.bas()
' A procedure that has ended, or that an error has left, leaves its name behind: the next error is the main program's own.
' A wrong index in a line of another file has that file's name.
sub broken()
    error 5
end sub
sub ofothers(i as integer)
    dim n(1) as integer
#line 11 "other.bi"
    print n(i)
#line 13 "error-place.bas"
end sub
sub quiet()
end sub
dim as integer errors
on error goto failed
broken()
failed:
errors += 1
if errors = 3 then on error goto 0 else print *ermn; " "; *erfn; erl
if errors = 1 then ofothers(2)
if errors = 3 then print err
quiet() : error 6
