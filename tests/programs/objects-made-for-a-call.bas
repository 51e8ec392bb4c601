' A statement can begin with the object that it calls: made on the spot, or chosen.
type number
    n as integer
    declare constructor(n as integer = 0)
    declare sub show()
    declare function self() byref as number
end type
constructor number(n as integer)
    this.n = n
end constructor
sub number.show()
    print n;
end sub
function number.self() byref as number
    return this
end function
dim as number a = number(1), b = number(2)
type<number>(3).show()
type<number>(4).self().show()
iif(a.n = 1, a, b).show()
iif(a.n = 2, a, b).self().show()
