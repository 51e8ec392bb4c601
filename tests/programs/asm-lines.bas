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

' Fields and elements have sizes of their own, whatever the size of all of them.
type two
    as long a, b
end type
type four
    as long a, b, c, d
end type
sub fields()
    dim t as two = (1, 2), f as four = (3, 4, 5, 6)
    dim a(0 to 3) as long = {10, 20, 30, 40}, z as zstring * 8 = "abc"
    asm
        mov al, [z + 1]
        mov [z], al
        mov eax, [a + 4]
        add [a + 12], eax
        mov eax, [t + 4]
        add eax, [f + 12]
        mov [t], eax
    end asm
    print t.a; t.b; a(3); " "; z
end sub
fields()
