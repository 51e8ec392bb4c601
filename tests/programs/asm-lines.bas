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

' Reals that the function keeps in registers survive the block.
private function times(byval n as integer, byval x as double) as double
    dim as double sum
    for i as integer = 1 to n
        asm
            xorps xmm0, xmm0
            xorps xmm1, xmm1
            xorps xmm2, xmm2
        end asm
        sum += x
    next
    return sum
end function
print times(3, val("1"))
