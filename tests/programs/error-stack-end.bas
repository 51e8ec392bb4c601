' A recursion without end ends the program, and does not overwrite its variables before.
' zqc: -e
' targets: js-asmjs
' exit: 34
' stderr: runtime error 34 (invalid memory access)
dim shared as integer constantly(1 to 1000)

sub deeper(level as integer)
    dim as byte room(1 to 4000)
    room(level mod 4000 + 1) = 1
    for i as integer = 1 to ubound(constantly)
        if constantly(i) <> 7 then print "overwritten" : end
    next
    deeper(level + room(level mod 4000 + 1))
    room(1) = 0
end sub

for i as integer = 1 to ubound(constantly)
    constantly(i) = 7
next
deeper(1)
