' targets: linux-x86_64 win64
' Assembly keeps what it names alive, although the C compiler sees no other use.
dim shared as integer count = 5
private sub onlyasm cdecl ()
    count += 10
end sub
private function five naked cdecl () as integer
    asm
        mov rax, 5
        ret
    end asm
end function
sub caller()
    asm
        sub rsp, 64
        call onlyasm
        add rsp, 64
    end asm
end sub
caller()
print count; five()

' The optimiser would copy a label of its own together with the procedure.
private function atmost5(byval n as integer) as integer
    asm
        mov rax, [n]
        cmp rax, 5
        jle small
        mov rax, 5
        small:
        mov [function], rax
    end asm
end function
print atmost5(3); atmost5(8)

' mov eax, 6163621Bh: texts reach the assembler as they stand, and so do those of constants.
const quoted = !"\"bc\\141\""
private function texts naked cdecl () as integer
    asm
        .byte 0xb8
        .ascii ""
        .ascii quoted
        ret
    end asm
end function
print hex(texts())
