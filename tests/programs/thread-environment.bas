' Threads may set, ask and hand on environment variables at the same time.
dim shared as integer wrong
sub work(byval argument as any ptr)
    dim as string prefix = "ZQ_" & cast(integer, argument) & "_"
    for i as integer = 1 to 1000
        setenviron prefix & i & "=" & i
        if environ(prefix & i) <> str(i) then wrong += 1
    next
end sub
dim as any ptr threads(1 to 4)
for i as integer = 1 to 4 : threads(i) = threadcreate(@work, cast(any ptr, i)) : next
for i as integer = 1 to 4 : threadwait threads(i) : next
print wrong
