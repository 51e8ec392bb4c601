' targets: linux-x86
' zqc: -exx
' Calls find the stack aligned to 16 bytes, wherever they stand.
#lang "zqlite"
option gosub
private function place naked cdecl () as integer
    asm
        mov eax, esp
        and eax, 15
        ret
    end asm
end function
function three(byval a as integer, byval b as integer, byval c as integer) as integer
    three = a * 10000 + b * 100 + c
end function
sub without()
    print place();
end sub

without
print three(1, 2, three(3, 4, place()))
print three(place(), three(0, 0, place()), place())
gosub routine

' A wrong index amid the arguments leaves nothing behind for the handler.
dim as integer a(0 to 3), k = 9, caught = 0, wrong = 0
k = 9
again:
on error goto handler
print three(1, 2, three(3, 4, a(k)))
on error goto 0
print caught; wrong
end

routine:
print place()
return

handler:
caught += 1
if place() <> 12 then wrong += 1
if caught = 300000 then k = 0
goto again
