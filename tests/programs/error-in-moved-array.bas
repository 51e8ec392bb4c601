' zqc: -e
' leaks: the array's new place, when an error stops REDIM PRESERVE on the way there
' When a destructor fails while an array of several dimensions moves, no element is destroyed twice. The next REDIM
' PRESERVE makes those that are missing, and so it does behind a constructor that has failed.
dim shared as integer made, fails
type Element
    n as integer
    declare constructor()
    declare destructor()
end type
constructor Element()
    if made = fails then fails = 0 : error 5
    made += 1
    n = made
end constructor
destructor Element()
    print " ~"; str(n);
    if n = 2 then error 6
end destructor

sub move()
    on error goto failed
    dim as Element table(any, any)
    redim table(1 to 1, 1 to 3)
    redim preserve table(1 to 1, 1 to 1)
failed:
    print " error"; err;
    redim preserve table(1 to 1, 1 to 2)
end sub
sub complete()
    on error goto failed
    dim as Element table(any, any)
    redim table(1 to 2, 1 to 2)
failed:
    print " error"; err;
    redim preserve table(1 to 2, 1 to 3)
end sub
fails = -1
move()
print
fails = made + 2
complete()
print
