' Calls and little else
function fibonacci(byval n as integer) as integer
    if n < 2 then return n
    return fibonacci(n - 1) + fibonacci(n - 2)
end function

function ackermann(byval m as integer, byval n as integer) as integer
    if m = 0 then return n + 1
    if n = 0 then return ackermann(m - 1, 1)
    return ackermann(m - 1, ackermann(m, n - 1))
end function

print fibonacci(43); ackermann(3, 10)
