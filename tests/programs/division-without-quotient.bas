' zqc: -exx
' exit: 33
' stderr: runtime error 33 (arithmetic error)
' The lowest number divided by -1 has no quotient; some processors would give one.
dim as long lowest = -2147483647 - 1, b = val("-2")
print lowest \ b; lowest mod b
b += 1
print lowest mod b
print "not reached"
