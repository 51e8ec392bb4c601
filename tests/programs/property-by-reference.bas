' A property that returns a reference is a place: it can be changed with an operator.
type Counter
    total as integer
    declare property count() byref as integer
end type
property Counter.count() byref as integer
    return total
end property
dim as Counter c
c.count += 2
c.count *= 3
print c.count; c.total
