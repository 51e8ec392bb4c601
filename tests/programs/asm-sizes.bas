' targets: linux-x86 win32 linux-x86_64 win64
' Where a line of assembly does not say how much it means, it is as much as the variable holds.
dim shared as short total = 255
sub sizes()
    dim as ubyte b(0 to 1) = {1, 1}, byte1 = 200
    dim as long l = &h01020304, count = 3
    dim as double d = 2.5
    dim as single f
    asm
        inc [total]
        movzx eax, [byte1]
        mov [byte1], 5
        add [l], eax
        mov ecx, [count]
        shl [count], cl
        lock add count, 1
        fld [d]
        fstp [f]
        mov al, byte ptr [l + 3]
        mov byte ptr [b], al
    end asm
    print total; byte1; l - &h01020304; count; f; b(0); b(1)
end sub
sizes()
asm
    jmp lengths
len: .long 50        # the assembly's own, beside len(total)
lengths:
    mov eax, sizeof(total) + len(total) + len(long)
    mov [total], ax
end asm
print total
