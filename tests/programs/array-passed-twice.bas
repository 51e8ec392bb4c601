' An array that a procedure knows by several names, and that moves while its loops run
dim shared as integer numbers()

sub grow(upto as integer)
    redim preserve numbers(upto)
    numbers(upto) = upto
end sub

sub sum(a() as integer, b() as integer)
    dim as integer total, i
    while i <= ubound(a)
        total += b(i) + numbers(i)
        if ubound(b) < 2000 then grow(ubound(a) * 2)
        a(i) = -i
        total += b(i)
        i += 1
    wend
    print total; ubound(b)
    redim a(2)
    b(2) = 7
    print a(0); a(2); ubound(b); ubound(numbers)
end sub

sub running(a() as double, b() as double)
    for i as integer = 1 to ubound(a)
        a(i) = a(i - 1) + b(i)
    next
end sub

grow(1)
sum(numbers(), numbers())

dim as double values(any)
redim values(9)
values(0) = 1
running(values(), values())
values(1) = 1
running(values(), values())
print values(9)

' Index 0 would be in front of this one, and gcc knows where it lies.
dim shared as long fromone(1 to 3)
sub increase(a() as long, index as integer)
    a(index) += 1
end sub
sub change(a() as long)
    fromone(1) = 5
    a(1) += 1
    print fromone(1);
    increase(fromone(), 1)
    print fromone(1)
end sub
change(fromone())
