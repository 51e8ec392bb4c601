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
