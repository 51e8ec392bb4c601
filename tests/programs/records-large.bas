' A record that is larger than the stack is assigned where it lies.
type grid
    as integer n, cells(0 to 2000000)
end type
type box
    as integer first
    as grid inner
    as integer last
end type
dim shared as grid grids(), fixed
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
sub fill(k as integer, p as grid ptr)
    grids(0) = type<grid>(k)
    grids(0) = type<grid>(grids(0).n + 1, {k})
    *p = type<grid>(p->n + 1, {p->n, p->cells(0)})
    print p->n; p->cells(0); p->cells(1); p->cells(2)
end sub
sub wrap(b as box ptr)
    b->last = 4
    fixed.n = 6
    *b = type<box>(b->last, fixed, b->first + 1)
    print b->first; b->inner.n; b->last
end sub

fill 7, @grids(0)
dim as box ptr b = new box
wrap b
delete b
grids(0).n = 5
grids(0).cells(2000000) = 6
copy
print grids(1).n; grids(1).cells(2000000); grids(2).n
