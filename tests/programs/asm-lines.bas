' targets: linux-x86_64 win64
' Lines of assembly may move the stack pointer between them, and name what nothing else uses.
dim shared as integer counter = 5
private sub bump()
    counter += 1
end sub
function inc(byval a as long) as long
    asm
        push rbx
        mov ebx, [a]
        add ebx, 1
        mov [function], ebx
        pop rbx
    end asm
end function
print inc(41)
