' zqc: -exx
' exit: 30
' stderr: runtime error 30 (index out of bounds) at line 7 of
' An array without storage has no index 0, although LBOUND gives 0.
redim a(0 to 3) as integer
erase a
print lbound(a); ubound(a): print a(0)
