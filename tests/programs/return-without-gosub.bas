' zqc: -lang qb -e
' exit: 16
' stderr: runtime error 16 (return without gosub) at line 4
RETURN
