' leaks: nobody keeps what NEW made
' A value of a TYPE fills the whole place, whatever its first field would take from it.
type Money
    as integer units, cents
    declare operator cast() as integer
end type
operator Money.cast() as integer
    return units * 100 + cents
end operator
type Bill
    as Money sum
    as integer number
end type
sub show(byref m as const Money)
    print m.units; m.cents;
end sub

dim a as Money = (3, 45), b as Money = (a), c as Money = (a, 6), pa as Money ptr = new Money(a)
show b : show c : show *pa : show type<Money>(a)
dim bills(0 to 1) as Bill = {(a, 7), ((a), a)}, bill2 as Bill = (bills(0))
show bills(0).sum : show bills(1).sum : show bill2.sum
print bills(0).number; bills(1).number; bill2.number

' a first field that wants braces
type Row
    as integer n(0 to 1)
    as integer last
end type
type Table
    as Row first
    as integer rows
end type
dim r as Row = ({1, 2}, 3), pr as Row ptr = new Row(r)
dim t as Table = (r, 4), u as Table = (t)
print pr->n(1); pr->last; t.first.n(1); t.first.last; t.rows; u.first.last; u.rows

' the beginning of a derived value
type Derived extends Money
    as integer more
end type
dim d as Derived
d.units = 1 : d.cents = 2 : d.more = 3
dim v as Money = type<Derived>(d), pv as Money ptr = new Money(type<Derived>(d))
show v : show *pv : show type<Derived>(d)
print

' bits that share a unit
type Flags
    as ulong low : 3, middle : 5, high : 8
end type
dim f(0 to 2) as Flags = {type<Flags>(1, 2, 3), type<Flags>(4, 5, 6)}
for i as integer = 0 to 2 : print f(i).low; f(i).middle; f(i).high; : next
print

' a number ends with its brackets, and what a text leaves free holds no old bytes
type Tag
    as zstring * 8 text
    as integer n
end type
sub dirty()
    dim bytes(0 to 199) as ubyte
    for i as integer = 0 to 199 : bytes(i) = 255 : next
end sub
function rest(byval n as integer) as integer
    dim as Tag t = type<Tag>("ab", n)
    t = type<Tag>("a", n + t.n)
    return t.text[3]
end function
dirty
print type<integer>(7) / 2; *new integer(7) / 2; rest(1)
