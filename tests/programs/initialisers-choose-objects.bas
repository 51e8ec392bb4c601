' Initialisers of fields, globals and parameters may choose between objects: each one is destroyed once.
dim shared as integer alive
type Number
    value as integer
    declare constructor(value as integer)
    declare constructor(byref other as const Number)
    declare destructor()
end type
constructor Number(value as integer)
    this.value = value
    alive += 1
end constructor
constructor Number(byref other as const Number)
    value = other.value
    alive += 1
end constructor
destructor Number()
    value = -1
    alive -= 1
end destructor
operator +(byref a as const Number, byref b as const Number) as Number
    return Number(a.value + b.value)
end operator
function same(n as integer) as integer
    return n
end function

type Pair
    first as Number = iif(same(1), Number(1) + Number(2), Number(3) + Number(4))
    second as integer = same(0) andalso (Number(5) + Number(6)).value
    declare constructor()
end type
constructor Pair()
end constructor
dim shared as Number chosen = iif(same(0), Number(1) + Number(2), Number(3) + Number(4))
sub show(n as Number = iif(same(1), Number(5) + Number(6), Number(7)))
    print n.value;
end sub

scope
    dim as Pair a, b
    print a.first.value; b.first.value; b.second; alive
end scope
show
show
print chosen.value; alive
