' targets: linux-x86_64 linux-x86 win64 win32
' Assembly reads and writes variables of the module on every target.
dim shared as long counter = 5
function bump(byref times as long) as long
    static as long calls
    asm
        add dword ptr [calls], 1
        mov eax, [calls]
        add [counter], eax
        mov [function], eax
    end asm
    times = calls
end function
dim as long times
print bump(times); bump(times); times; counter

' Structures that were passed by value, too: some come as an address.
type six
    as long v(0 to 5)
end type
function last(byval s as six) as long
    asm
        mov eax, [s + 20]
        mov [function], eax
        add dword ptr [s], 100
    end asm
    print s.v(0);
end function
dim as six s = ({ 1, 2, 3, 4, 5, 6 })
print last(s); s.v(0)

' What other modules may define as well
common shared as long total
common shared numbers() as long
extern limit as long
dim limit as long = 100
sub add()
    asm
        mov eax, [limit]
        inc [total]
        add [total], eax
    end asm
end sub
sub first(byref place as any ptr)
    dim as any ptr p
    #ifdef __ZQ_64BIT__
    asm
        mov rax, [numbers]
        mov [p], rax
    end asm
    #else
    asm
        mov eax, [numbers]
        mov [p], eax
    end asm
    #endif
    place = p
end sub
add()
redim numbers(0 to 3)
dim as any ptr p
first(p)
print total; p = @numbers(0)
