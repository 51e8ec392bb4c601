' browser: the C compiler leaves gaps between arguments
' zqc: -z valist-as-ptr
' A list that is a plain pointer begins where the compiler has put the arguments.
function last cdecl (byval text as const zstring ptr, byval n as long, ...) as double
    dim as cva_list args
    cva_start(args, n)
    for i as long = 1 to n
        print cva_arg(args, long);
    next
    function = cva_arg(args, double)
    cva_end(args)
end function
print last("", 3, 10, 20, 30, 1.5)
