' targets: linux-x86_64 win64
' OFFSET gives the address of a variable, wherever the program lies.
dim shared as integer number = 7, row(0 to 2) = {1, 2, 3}
sub addresses(byval count as integer)
    dim as integer ptr p, q, own
    asm
        mov rax, offset number
        mov [p], rax
        MOV rax, OFFSET row + 16
        mov [q], rax
        mov rax, offset count
        mov [own], rax
    end asm
    print *p; *q; *own
    #ifdef __ZQ_LINUX__
    asm
        push offset number
        pop [p]
    end asm
    #endif
    print *p
end sub
addresses(5)
