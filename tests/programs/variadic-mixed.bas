' Arguments of all sizes behind "...", a copy of the list, and a list that goes on to C.
extern "c"
declare function vsprintf(byval s as zstring ptr, byval f as zstring ptr, byval l as cva_list) as long
end extern
sub format cdecl (byval f as zstring ptr, ...)
    dim as cva_list args, copy
    dim as zstring * 200 s
    cva_start(args, f)
    cva_copy(copy, args)
    vsprintf(s, f, args)
    print s
    print cva_arg(*iif(len(s), @copy, @args), long); *cva_arg(*iif(len(s), @copy, 0), zstring ptr);
    print cva_arg(copy, double); cva_arg(copy, longint)
    cva_end(args)
    cva_end(copy)
end sub
sub take(byval l as cva_list)
    print cva_arg(l, longint); cva_arg(l, double)
end sub
sub mixed cdecl (byval n as long, ...)
    dim as cva_list args
    cva_start(args, n)
    for i as long = 1 to n
        print cva_arg(args, byte); cva_arg(args, single); cva_arg(args, longint); *cva_arg(args, zstring ptr); cva_arg(args, ushort)
    next
    take(args)
    cva_end(args)
end sub
format("%d %s %g %lld", 5, "abc", 1.5, 123456789012ll)
dim as byte b = -3
dim as single f = 0.25
mixed(2, b, f, 77ll, @"abc", 40000, b, f, 78ll, @"def", 5, 100ll, 2.25)
