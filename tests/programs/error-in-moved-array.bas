' zqc: -e
' leaks: the array's new place, when an error stops REDIM PRESERVE on the way there
' When a destructor fails while an array of several dimensions moves, no element is destroyed twice.
dim shared as integer made
type Element
    n as integer
    declare constructor()
    declare destructor()
end type
constructor Element()
    made += 1
    n = made
end constructor
destructor Element()
    print " ~"; str(n);
    if n = 2 then error 6
end destructor

sub resize()
    on error goto failed
    dim as Element table(any, any)
    redim table(1 to 1, 1 to 3)
    redim preserve table(1 to 1, 1 to 1)
failed:
    print " error"; err;
end sub
resize()
print
