' zqc: -exx
' exit: 33
' stderr: runtime error 33 (arithmetic error)
' What the optimiser knows to be zero divides like any other number.
dim as integer a = 10, b
print "start"
print a \ b
print "not reached"
