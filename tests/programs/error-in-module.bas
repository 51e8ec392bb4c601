' zqc: -lang qb -ex
' library: modules/guarded.bas
' A module's own code runs before the program's, and handles its errors just as well.
#inclib "guarded"
DECLARE FUNCTION Errors% ()
PRINT "main"; Errors%
