' zqc: -exx
' exit: 33
' stderr: runtime error 33 (arithmetic error) of division-by-zero.bas::QUOTIENT()
' The optimiser must not conclude what the result would be if the divisor were not zero.
function quotient(a as integer, b as integer) as integer
    return a \ b
end function
dim as integer n = val("0")
print "start"
if len(command) then print n \ n
print quotient(1, n)
print "not reached"
