' The primes up to a limit: scripts/run examples/primes.bas 50
dim as integer limit = valint(command(1))
if limit < 2 then limit = 100

dim as boolean composite(2 to limit)
for n as integer = 2 to limit
    if composite(n) then continue for
    print str(n); " ";
    for multiple as integer = n * n to limit step n
        composite(multiple) = true
    next
next
print
