' zqc: -e
' When the constructor of an array's element fails, only the elements in front of it are destroyed.
dim shared as integer made, fails
type Element
    n as integer
    declare constructor()
    declare destructor()
end type
constructor Element()
    if made = fails then error 5
    made += 1
    n = made
end constructor
destructor Element()
    print " ~"; n;
    made -= 1
end destructor

sub resize(number as integer)
    fails = number
    on error goto failed
    dim as Element list(any)
    redim list(1 to 2)
    redim preserve list(1 to 4)
    redim list(1 to 5)
    exit sub
failed:
    print " error"; err;
end sub
for i as integer = 1 to 5 step 2
    resize(i)
    print " left"; made
next
