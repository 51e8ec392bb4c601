' Arguments behind "..." are taken one by one.
function total cdecl (byval n as integer, ...) as integer
    dim as cva_list args
    dim as integer sum
    cva_start(args, n)
    for i as integer = 1 to n
        sum += cva_arg(args, integer)
    next
    cva_end(args)
    return sum
end function
print total(3, cint(1), cint(20), cint(300))
print total(0)
