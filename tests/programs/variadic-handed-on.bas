' A list goes through two more procedures, each way to each way, and yields more than the registers hold.
sub show(byref a as cva_list, byval way as const zstring ptr)
    dim as cva_list copy
    dim as longint integers
    dim as double reals
    cva_copy(copy, a)
    for i as long = 1 to 9
        integers = integers * 10 + cva_arg(a, long)
        reals = reals * 10 + cva_arg(a, double)
    next
    print *way; integers; reals; cva_arg(copy, long); cva_arg(copy, double)
    cva_end(copy)
end sub
sub byvalue(byval l as cva_list)
    show(l, "value")
end sub
sub byreference(byref l as cva_list)
    show(l, "reference")
end sub
sub bypointer(byval p as cva_list ptr)
    print cva_arg(*p, long);
    show(*p, "pointer")
end sub

sub fromvalue(byval l as cva_list, byval way as long)
    select case way
    case 0: byvalue(l)
    case 1: byreference(l)
    case 2: bypointer(@l)
    end select
end sub
sub fromreference(byref l as cva_list, byval way as long)
    select case way
    case 0: byvalue(l)
    case 1: byreference(l)
    case 2: bypointer(@l)
    end select
end sub
sub frompointer(byval p as cva_list ptr, byval way as long)
    select case way
    case 0: byvalue(*p)
    case 1: byreference(*p)
    case 2: bypointer(p)
    end select
end sub

sub start cdecl (byval way as long, ...)
    for from as long = 0 to 2
        dim as cva_list l
        cva_start(l, way)
        select case from
        case 0: fromvalue(l, way)
        case 1: fromreference(l, way)
        case 2: frompointer(@l, way)
        end select
        cva_end(l)
    next
end sub
start(0, 1, 1.0, 2, 2.0, 3, 3.0, 4, 4.0, 5, 5.0, 6, 6.0, 7, 7.0, 8, 8.0, 9, 9.0)
start(1, 1, 1.0, 2, 2.0, 3, 3.0, 4, 4.0, 5, 5.0, 6, 6.0, 7, 7.0, 8, 8.0, 9, 9.0)
start(2, 0, 1, 1.0, 2, 2.0, 3, 3.0, 4, 4.0, 5, 5.0, 6, 6.0, 7, 7.0, 8, 8.0, 9, 9.0)
