' A product of two matrices, and a sieve
const SIZE = 400, LIMIT = 20000000
dim shared as double a(SIZE - 1, SIZE - 1), b(SIZE - 1, SIZE - 1), c(SIZE - 1, SIZE - 1)

for i as integer = 0 to SIZE - 1
    for j as integer = 0 to SIZE - 1
        a(i, j) = i + j
        b(i, j) = i - j
    next
next
for i as integer = 0 to SIZE - 1
    for k as integer = 0 to SIZE - 1
        for j as integer = 0 to SIZE - 1
            c(i, j) += a(i, k) * b(k, j)
        next
    next
next

dim as ubyte composite()
redim composite(LIMIT)
dim as integer primes
for i as integer = 2 to LIMIT
    if composite(i) = 0 then
        primes += 1
        for j as integer = i * i to LIMIT step i
            composite(j) = 1
        next
    end if
next
print c(17, 4); primes
