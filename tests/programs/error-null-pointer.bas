' Writing through a null pointer ends the program, also where no check has met it.
' zqc: -e
' exit: 34
' stderr: runtime error 34 (invalid memory access)
type Place
    as integer x, y
end type
dim as Place ptr nowhere = cptr(Place ptr, len(command))
print "before"
nowhere->y = 5
