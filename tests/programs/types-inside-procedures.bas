' Types of a procedure are also known where C needs them: in pointer types and in file-level variables.
sub work()
    type PAIR
        a as long
        b as long
    end type
    type NAMED
        s as string
        n as long
    end type
    static keep as NAMED
    dim p as sub(byval as PAIR)
    keep.s += "x"
    keep.n += 1
    print keep.s; keep.n; sizeof(PAIR); p = 0
end sub
work()
work()
work()
