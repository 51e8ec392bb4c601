' targets: linux-x86 win32
' Lines of assembly may move the stack pointer between them, and name what nothing else uses.
dim shared as integer counter = 5
private sub bump()
    counter += 1
end sub
function inc(byval a as long) as long
    asm
        push ebx
        mov ebx, [a]
        add ebx, 1
        mov [function], ebx
        pop ebx
    end asm
end function
print inc(41)

' Without brackets a variable is its address in memory, too.
sub onelocal()
    dim as long value = 6
    asm
        mov eax, value
        add eax, 7
        mov value, eax
    end asm
    print value
end sub
onelocal()

' Assembly keeps what it names alive, although the compiler sees no other use.
private sub onlyasm cdecl ()
    counter += 10
end sub
private function five naked cdecl () as integer
    asm
        mov eax, 5
        ret
    end asm
end function
sub caller()
    asm
        sub esp, 64
        call onlyasm
        add esp, 64
    end asm
end sub
caller()
print counter; five()

private function atmost5(byval n as integer) as integer
    asm
        mov eax, [n]
        cmp eax, 5
        jle small
        mov eax, 5
        small:
        mov [function], eax
    end asm
end function
print atmost5(3); atmost5(8)

' Variables are found while the stack pointer is elsewhere, also beside such that eight bytes would align.
function added(byval n as long) as double
    dim as double d = 1.5
    dim as longint l = 8
    dim as long r
    asm
        push ebx
        mov eax, [n]
        mov [r], eax
        push ecx
        add dword ptr [r], 2
        pop ecx
        pop ebx
    end asm
    return d + l + r
end function
print added(5)

' The main procedure has its variables where they are, too.
dim as long popped = 3
asm
    push ebx
    mov ebx, 7
    mov [popped], ebx
    pop ebx
end asm
print popped
