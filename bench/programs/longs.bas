' Ways through a grid, and a sort: arrays of LONG
const SIZE = 1000, TURNS = 400
dim shared as long grid(SIZE - 1, SIZE - 1), best(SIZE - 1), values(SIZE * 10 - 1)

for row as integer = 0 to SIZE - 1
    for column as integer = 0 to SIZE - 1
        grid(row, column) = (row * 7 + column * 13) mod 101
    next
next
dim as long total
for turn as integer = 1 to TURNS
    for column as integer = 0 to SIZE - 1
        best(column) = turn
    next
    for row as integer = 0 to SIZE - 1
        for column as integer = 1 to SIZE - 1
            if best(column - 1) < best(column) then best(column) = best(column - 1)
            best(column) += grid(row, column)
        next
    next
    total += best(SIZE - 1)
next

for i as integer = 0 to SIZE * 10 - 1
    values(i) = (i * 7919) and &hffff
next
for i as integer = 1 to SIZE * 10 - 1
    dim as long value = values(i)
    dim as integer place = i
    while place > 0 andalso values(place - 1) > value
        values(place) = values(place - 1)
        place -= 1
    wend
    values(place) = value
next
print total; values(5); values(SIZE * 10 - 1)
