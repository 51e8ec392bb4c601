' A record that is larger than the stack is assigned where it lies.
type grid
    as integer n, cells(0 to 2000000)
end type
dim shared as grid grids()
redim grids(0 to 1)
function newest() as integer
    redim preserve grids(0 to 2)
    return 2
end function
function at(i as integer) byref as grid
    return grids(i)
end function
sub copy()
    grids(newest()) = at(0)
    at(1) => at(2)
end sub
grids(0).n = 5
grids(0).cells(2000000) = 6
copy
print grids(1).n; grids(1).cells(2000000); grids(2).n
