' targets: linux-x86_64 linux-x86 win64 win32
' Assembly jumps to labels of the program, also back, and to its own. "flat" is a word of the assembler.
dim shared as long flat = 7
function f(byval n as long) as long
again:
    n += 3
    asm
        mov eax, [n]
        cmp eax, 20
        jl again
        add eax, [flat]
        mov dword ptr [n], 5
        add [n], eax
    end asm
    return n
end function
print f(1); f(20)
