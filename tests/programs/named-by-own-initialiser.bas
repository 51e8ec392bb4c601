' A variable that its own initialiser names holds what one without an initialiser does: the outer one is hidden.
sub dirty()
    dim memory(0 to 99) as integer
    for i as integer = 0 to 99 : memory(i) = 1000 + i : next
end sub
type Pair
    n as integer
    s as string
end type
type Holder
    n as integer
    declare constructor(byref other as const Holder)
    declare constructor(m as integer = 0)
end type
constructor Holder(byref other as const Holder) : n = other.n + 1 : end constructor
constructor Holder(m as integer) : n = m : end constructor

sub show(s as string)
    dim t as string = s, n as integer = 7, h as Holder = 3
    for i as integer = 1 to 2
        dim t as string = t & i
        dim n as integer = n + i
        dim h as Holder = h
        var s = s & i
        print t; n; h.n; " "; s;
    next
    scope
        dim p as Pair = p
        dim a(1 to 2) as double = {a(2) + 1, 2}
        dim f as string * 4 = f & "x", w as wstring * 4 = "w" & w
        print p.n; "["; p.s; "]"; a(1); a(2); f; w
    end scope
    print t; n; h.n
end sub
dirty : show "a"
dirty : show "b"
