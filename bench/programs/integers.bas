' Collatz sequences: the longest one below three million
dim as integer best, longest
for start as integer = 1 to 3000000
    dim as integer n = start, steps = 0
    while n <> 1
        if n and 1 then n = 3 * n + 1 else n shr= 1
        steps += 1
    wend
    if steps > longest then
        longest = steps
        best = start
    end if
next
print best; longest
