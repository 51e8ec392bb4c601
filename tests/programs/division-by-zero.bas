' zqc: -exx
' exit: 33
' stderr: runtime error 33 (arithmetic error)
' The optimiser must not conclude what the result would be if the divisor were not zero.
dim as integer n = val("0")
print "start"
if len(command) then print n \ n
print 1 \ n
print "not reached"
