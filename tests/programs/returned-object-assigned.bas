' An object that a function returned by reference is assigned without a copy that somebody would have to destroy.
dim shared as integer constructed, destroyed
type disc
    as string label
    as integer id
    declare constructor()
    declare destructor()
end type
constructor disc()
    constructed += 1
end constructor
destructor disc()
    destroyed += 1
end destructor
type box
    as disc inner
end type
dim shared as disc discs()
dim shared as box boxes(0 to 1)
redim discs(0 to 1)
function free() as integer
    redim preserve discs(0 to ubound(discs) + 1000)
    return 2
end function
function find(i as integer) byref as disc
    return discs(i)
end function
function second() as integer
    return 1
end function
function open_box(i as integer) byref as box
    return boxes(i)
end function
sub assign()
    discs(free()) = find(1)
    find(0) => find(2)
    boxes(second()) = open_box(0)
    open_box(0) => open_box(1)
end sub
discs(1).label = "one"
boxes(0).inner.label = "inner"
assign
print discs(0).label; " "; discs(2).label; " "; boxes(1).inner.label; constructed; destroyed
