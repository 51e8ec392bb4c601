' The room of a large result is free again behind its statement, unless something still refers to it.
type Page
    as integer number
    as byte filler(16383)
    declare function self() byref as Page
end type

function Page.self() byref as Page
    return this
end function

function made(number as integer) as Page
    dim result as Page
    result.number = number
    return result
end function

operator +(byref a as Page, byref b as Page) as Page
    return made(a.number * 10 + b.number)
end operator

function first(byref a as Page, byref b as Page) byref as Page
    return a
end function

sub add(byref sum as integer, byref summand as Page)
    sum += summand.number
end sub

#define TEN(line)     line : line : line : line : line : line : line : line : line : line
#define HUNDRED(line) TEN(line) : TEN(line) : TEN(line) : TEN(line) : TEN(line) _
                      : TEN(line) : TEN(line) : TEN(line) : TEN(line) : TEN(line)

sub manystatements()
    dim sum as integer, last as Page
    HUNDRED(last = made(last.number + 1))
    HUNDRED(sum += made(1).number)
    HUNDRED(add(sum, made(1)))
    HUNDRED(made(1))
    HUNDRED(last = iif(sum, made(last.number + 1), made(2)))
    print last.number; sum
end sub

sub onestatement()
    dim sum as Page = made(1) + made(2) + made(3)
    print sum.number; made(4).number * 10 + made(5).number; first(made(6), made(7)).number;
    sum = made(8) + iif(sum.number = 123, made(9), made(1))
    print sum.number
end sub

sub references()
    dim byref number as integer = made(1).number
    dim byref page2 as Page = first(made(2), made(3))
    dim byref page4 as Page = made(4).self()
    dim place as integer ptr = varptr(made(5).number)
    dim address as uinteger = cast(uinteger, varptr(made(6).number))
    with made(7)
        dim other as Page = made(9) + made(9)
        other = made(9)
        print number; page2.number; page4.number; *place; *cptr(integer ptr, address); .number; other.number
    end with
end sub

manystatements()
onestatement()
references()
