' targets: linux-x86 win64 win32
' A structure that C has put behind "..." where all arguments are on the stack: short ones stand there as they are,
' and on 64 bits the address of longer ones.
type QUAD
    as short a, b, c, d
end type
type PAIR
    as longint a, b
end type
sub show cdecl (byval count as long, ...)
    dim list as cva_list
    cva_start(list, count)
    for i as long = 1 to count
        dim q as QUAD = cva_arg(list, QUAD)
        dim p as PAIR = cva_arg(list, PAIR)
        print q.a; q.b; q.c; q.d; p.a; p.b; cva_arg(list, long)
    next
    cva_end(list)
end sub
dim p as PAIR = (5, 6)
#ifdef __ZQ_64BIT__
    show(2, &h4000300020001ll, @p, 7, &hd000c000b000all, @p, 8)
#else
    show(2, &h4000300020001ll, p.a, p.b, 7, &hd000c000b000all, p.a, p.b, 8)
#endif
