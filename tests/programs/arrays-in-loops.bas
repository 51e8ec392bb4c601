' Loops over arrays that stay, move, or are made anew; and a loop that is entered in its middle
dim shared as integer numbers()

sub total()
    dim as integer sum, i
    do while i <= ubound(numbers)
        sum += numbers(i)
        i += 1
    loop
    print sum
end sub

redim numbers(3)
for i as integer = 0 to 3
    numbers(i) = i + 1
next
total()

for i as integer = 4 to 2000
    redim preserve numbers(i)
    numbers(i) = numbers(i - 1) + 1
next
total()

dim as short table(any, any)
redim table(1 to 3, 2 to 4)
for i as integer = 1 to 3
    for j as integer = 2 to 4
        table(i, j) = i * j
    next
next
print table(1, 2); table(3, 2); table(3, 4)

for i as integer = 1 to 3
    dim as integer fresh(any)
    redim fresh(i)
    dim as integer j = i
    while j >= 0
        fresh(j) += j
        j -= 1
    wend
    print fresh(i); ubound(fresh);
next
print

dim as integer k = 1999
redim numbers(2000)
numbers(1999) = 5
goto middle
do
    k += 1
middle:
    numbers(k) += 1
loop until k = 2000
print numbers(1999); numbers(2000)
for i as long = 1 to 2          ' an array that begins in the loop
    dim v(1 to 2, 1 to 3) as long
    v(i, 3) += i
    print v(1, 3); v(2, 3);
next
print

' Arrays as parameters, which a loop moves under one name or another
type Row
    as long cells(any)
    as long sum
end type

sub exchange(rows() as Row, cells() as long, turns as integer)
    for i as integer = 1 to turns
        swap rows(0), rows(1)
        rows(0).sum += cells(0)
    next
end sub

sub assign(rows() as Row, cells() as long, turns as integer)
    for i as integer = 1 to turns
        rows(0) = rows(i)
        rows(3).sum = rows(3).sum * 10 + cells(0)
    next
end sub

sub enlarge()
    redim preserve numbers(ubound(numbers) + 100000)
    numbers(0) += 1
end sub

sub add(list() as integer, turns as integer)
    for i as integer = 1 to turns
        enlarge()
        list(1) += list(0)
    next
    for i as integer = 1 to turns
        redim preserve list(i)
        list(i) += list(0)
    next
    for i as integer = 1 to turns
        list(1) += list(i)
    next
    print list(0); list(1); ubound(list)
end sub

dim rows(3) as Row
for i as integer = 0 to 3
    redim (rows(i).cells)(i)
    rows(i).cells(0) = i + 1
next
exchange(rows(), rows(0).cells(), 3)
print rows(0).sum; rows(1).sum
assign(rows(), rows(0).cells(), 2)
print rows(3).sum
redim numbers(1)
add(numbers(), 5)
