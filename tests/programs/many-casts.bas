' So many CAST operators that they have an index: the very type comes first, then the best conversion.
#macro unit_(n)
    type Unit##n
        as integer count
    end type
#endmacro
#macro cast_(n)
    operator Amount.cast() as Unit##n
        return type(total \ n)
    end operator
#endmacro
#macro declare_(n)
    declare operator cast() as Unit##n
#endmacro
#macro all_(each)
    each(1)
    each(2)
    each(3)
    each(4)
    each(5)
    each(6)
    each(7)
    each(8)
    each(9)
    each(10)
    each(11)
    each(12)
    each(13)
    each(14)
    each(15)
    each(16)
#endmacro

all_(unit_)
type Amount
    declare constructor(total as integer)
    as string owner
    all_(declare_)
    declare operator cast() as double
    declare operator cast() as string
    as integer total
end type
all_(cast_)
operator Amount.cast() as double
    return total + 0.5
end operator
operator Amount.cast() as string
    return owner + " has " + str(total)
end operator
constructor Amount(total as integer)
    this.total = total
    owner = "Ada"
end constructor

sub show_ overload(unit as const Unit3)
    print "threes:"; unit.count
end sub
sub show_(unit as Unit16)
    print "sixteens:"; unit.count
end sub

dim as Amount a = Amount(96)
dim as Unit16 sixteens = a
show_(cast(Unit3, a))
show_(sixteens)
dim as double real = a
dim as single rounded = a
dim as string text = a
print real; rounded; " "; text
