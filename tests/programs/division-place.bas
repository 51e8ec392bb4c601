' zqc: -exx
' targets: linux-x86_64
' exit: 33
' stderr: runtime error 33 (arithmetic error) of division-place.bas::QUOTIENT()
' An optimised program divides where its source does, not in the procedure that is called next, nor only if that is odd.
function isodd(n as integer) as integer
    if n > 1000 then print n
    return n and 1
end function
function quotient(a as integer, b as integer) as integer
    if isodd(b) then return 0
    dim as integer result = a \ b
    return iif(isodd(a), result, a)
end function
print quotient(2, val("0"))
