' The room of a large result is free again behind its statement, unless something still refers to it.
type Page
    as integer number
    as zstring * 8 text
    as byte filler(16383)
    declare function self() byref as Page
end type

type Book extends Page
    as string title
end type

type Bookmark
    as Page ptr place
    declare constructor(byref in as Page)
end type

constructor Bookmark(byref in as Page)
    place = @in
end constructor

function Page.self() byref as Page
    return this
end function

function made(number as integer) as Page
    dim result as Page
    result.number = number
    result.text = str(number)
    return result
end function

function bound(number as integer) as Book
    dim result as Book
    result.number = number
    return result
end function

operator +(byref a as Page, byref b as Page) as Page
    return made(a.number * 10 + b.number)
end operator

function first(byref a as Page, byref b as Page) byref as Page
    return a
end function

sub add(byref sum as integer, byref summand as Book)
    sum += summand.number
end sub

#define TEN(line)     line : line : line : line : line : line : line : line : line : line
#define HUNDRED(line) TEN(line) : TEN(line) : TEN(line) : TEN(line) : TEN(line) _
                      : TEN(line) : TEN(line) : TEN(line) : TEN(line) : TEN(line)

sub manystatements()
    dim sum as integer, last as Page
    HUNDRED(last = made(last.number + 1))
    HUNDRED(sum += made(1).number)
    HUNDRED(add(sum, bound(1)))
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

dim shared as any ptr gate
sub printtext(text as any ptr)
    mutexlock gate
    print " " & *cptr(zstring ptr, text)
end sub

sub references()
    dim byref number as integer = made(1).number
    dim byref page2 as Page = first(made(2), made(3))
    dim byref page4 as Page = made(4).self()
    dim place as integer ptr = varptr(made(5).number)
    dim address as uinteger = cast(uinteger, varptr(made(6).number))
    dim mark as Bookmark = Bookmark(made(8))
    gate = mutexcreate()
    mutexlock gate
    dim thread as any ptr = threadcreate(@printtext, varptr(made(10).text))
    with made(7)
        dim other as Page = made(9) + made(9)
        other = made(9)
        print number; page2.number; page4.number; *place; *cptr(integer ptr, address); .number; mark.place->number; other.number;
    end with
    mutexunlock gate
    threadwait thread
    mutexdestroy gate
end sub

manystatements()
onestatement()
references()
