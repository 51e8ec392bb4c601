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
