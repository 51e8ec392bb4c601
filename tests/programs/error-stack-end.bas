' A recursion without end ends the program, and does not overwrite its variables before.
' zqc: -e
' targets: js-asmjs
' exit: 34
' stderr: runtime error 34 (invalid memory access)
dim shared as integer sevens(1 to 1000)
dim shared as byte ptr written

sub deeper(level as integer)
    dim as byte room(1 to 4000)
    written = @room(1)
    clear *written, level, 4000
    for i as integer = 1 to ubound(sevens)
        if sevens(i) <> 7 then print "overwritten" : end
    next
    deeper(level + 1)
    written = @room(1)
end sub

for i as integer = 1 to ubound(sevens)
    sevens(i) = 7
next
deeper(1)
