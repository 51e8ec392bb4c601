' targets: linux-x86_64 linux-x86 win64 win32
' In lines of assembly, directives stay what they are where a built-in or the program has such a name, too.
const align = 4, nothing = "nop"
function lowestbit(byval n as long) as long
    dim as long skip = n, balign
    asm
        .balign align, 0x90
        nothing
        .space 2, 0x90; .skip 2, 0x90
#ifdef __ZQ_LINUX__
        .type lowestbit, @function
#endif
        mov eax, skip
        tzcnt eax, eax
        mov balign, eax
    end asm
    return balign
end function
print lowestbit(40)
