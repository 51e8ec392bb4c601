' targets: linux-x86 win32
' Lines of assembly may move the stack pointer between them, change every register, and name what nothing else uses.
dim shared as long counter = 5
private sub onlyasm cdecl ()
    counter += 10
end sub
private function five naked cdecl () as long
    asm
        mov eax, 5
        ret
    end asm
end function
function inc(byval a as long) as long
    asm
        push ebx
        mov ebx, [a]
        add ebx, 1
        mov [function], ebx
        pop ebx
    end asm
end function
private function atmost5(byval n as long) as long
    asm
        mov eax, n
        cmp eax, 5
        jle small
        mov eax, 5
        small:
        mov [function], eax
    end asm
end function

' Whoever calls keeps its registers.
private function careless(byval n as long) as long
    asm
        mov ebx, 0
        mov esi, 0
        mov edi, 0
    end asm
    return n
end function
private function busy(byval n as long) as long
    return ((n + 1) * (n + 2) + careless(n)) * ((n + 3) * (n + 4) + careless(n + 1)) + n
end function

asm
    sub esp, 12
    call onlyasm
    add esp, 12
end asm
print counter; five(); inc(41); atmost5(3); atmost5(8); busy(2)
