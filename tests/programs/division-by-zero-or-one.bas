' zqc: -exx
' targets: linux-x86_64 linux-x86 win64 win32
' exit: 33
' stderr: runtime error 33 (arithmetic error)
' The optimiser doesn't take a divisor for 1 that could only be 1 or 0.
dim as integer n = 7, divisor = val("0")
if divisor <> 0 then divisor = 1
print "start"
print n mod divisor
print "not reached"
