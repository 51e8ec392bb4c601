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
