' A module's constructors run in the order of the source, and then its own statements.
' library: modules/filled.bas
#inclib "filled"
declare function filled() as integer
print "main"; filled()
