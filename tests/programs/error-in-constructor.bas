' zqc: -e
' When the constructor of an array's element fails, only the elements in front of it are destroyed.
dim shared as integer made, fails, stuck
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
    if n = stuck then error 6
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

' When a destructor fails, its element has gone like those behind it, and only the others are left to destroy.
sub remove(how as integer)
    on error goto failed
    dim as Element list(any)
    redim list(1 to 3)
    stuck = 2
    select case how
    case 1 : erase list
    case 2 : redim list(1 to 5)
    case 3 : redim preserve list(1 to 1)
    end select
failed:
    print " error"; err;
    stuck = 0
end sub
fails = -1
for how as integer = 1 to 3
    remove(how)
    print " left"; made
next
