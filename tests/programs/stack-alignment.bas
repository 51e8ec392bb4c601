' targets: linux-x86
' zqc: -exx -lang zqlite
option gosub
' C procedures may count on a stack that is aligned to 16 bytes where they are called.
private function entry naked cdecl () as long
    asm
        mov eax, esp
        and eax, 15
        ret
    end asm
end function
function three(byval a as long, byval b as long, byval c as long) as long
    function = c
end function
sub nothingelse()
    print entry();
end sub
nothingelse()
print entry(); three(1, 2, entry()); three(1, three(1, 2, three(1, entry(), entry())), entry());

sub manylocals(byval x as long)
    dim as long i = x, a(0 to 2) = {1, 2, 3}
    dim as double d = a(i) * 1.5
    print entry(); d;
end sub
manylocals(1)
gosub routine
print

' A wrong index among arguments, again and again
dim as long a(0 to 3), k = 4
dim shared as long errors
again:
on error goto handler
if errors < 300000 then three(1, 2, three(3, 4, a(k)))
print errors
end

routine:
print entry();
return

handler:
errors += 1
if errors = 1 or errors = 300000 then print entry();
goto again
