' Types of a procedure are also known where C needs them before it: in the types of procedure pointers.
sub work()
    type PAIR
        a as long
        b as long
    end type
    type HOLDER
        p as PAIR
        count as long
    end type
    static keep as HOLDER
    dim f as sub(byval as PAIR)
    keep.count += 1
    keep.p.b += keep.count
    print keep.count; keep.p.b; sizeof(HOLDER); f = 0
end sub
work()
work()
work()

' Indentation says nothing about a program that is right.
sub flat()
if 1 then
type Spot
as integer x
' declare nothing here, nor a string
end type
dim as Spot s
s.x = 5
print s.x
end if
end sub
flat
scope
type Spot
as long x
end type
print sizeof(Spot)
end scope
