' A procedure that names a variable itself sees at once what it stores there through an array parameter. Index 0 would
' lie in front of these arrays.
type Place
    as long x, y
    as long tags(-2 to 1)
end type
dim shared as long list(1 to 3)
dim shared as Place places(2 to 3)

sub show()
    print list(1); list(2); list(3)
end sub
function second(a() as long) byref as long
    return a(2)
end function

sub change(a() as long)
    list(1) = 5 : list(2) = 6 : list(3) = 7
    for i as integer = 1 to 3
        a(i) += 1
    next
    print list(1); list(2); list(3)

    dim as long ptr first = @a(1)
    list(1) = 1 : list(2) = 2
    *first += 10
    second(a()) += 10
    print list(1); list(2);
    list(1) = 1 : list(2) = 2
    swap a(1), a(2)
    print list(1); list(2)
end sub
change(list())
show()

sub move(a() as Place, index as integer)
    places(2).x = 1 : places(2).y = 2 : places(2).tags(-2) = 3
    a(2).x += 1 : a(2).y += 1 : a(2).tags(-2) += 1
    print places(2).x; places(2).y; places(2).tags(-2);
    places(2).y = 1 : places(3).tags(1) = 2
    a(index).y += 1 : a(index + 1).tags(index - 1) += 1
    print places(2).y; places(3).tags(1)
end sub
move(places(), 2)
