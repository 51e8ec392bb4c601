' Results and arguments that wait for another call.
function single1(byval x as single) as single
    return x
end function
function double1(byval x as double) as double
    return x
end function
print cdbl(single1(4)) - double1(1)
print using "#.######"; atan2(double1(1), single1(1))
dim as long one = 1
print using "#.######"; atan2(1.0, one)
for n as long = 1 to 10  ' results that nobody wants
    double1(n)
next
print single1(2) * double1(3)

#macro checkconvention(convention)
    function g##convention convention (byval p as long, byval q as long) as long
        return p * 100 + q
    end function
    function four##convention convention (byval p as long, byval q as long, byval r as long, byval s as long) as long
        return ((p * 10 + q) * 10 + r) * 10 + s
    end function
    function made##convention convention (byval p as long, byval q as long) as block24
        dim as block24 b
        b.value(0) = p
        b.value(5) = q
        return b
    end function
    scope
        dim as long n = 5
        print g##convention(17 \ n, 9); g##convention(g##convention(1, 2), g##convention(3, 4));
        print four##convention(1, four##convention(0, 0, 0, 2), 3, four##convention(0, 0, 0, n));
        dim as function convention (byval p as long, byval q as long) as long address = @g##convention
        print address(n, 17 mod n); made##convention(17 \ n, 9).value(0) + made##convention(1, n).value(5)
    end scope
#endmacro

type block24
    as long value(0 to 5)
end type
checkconvention(cdecl)
checkconvention(stdcall)
checkconvention(pascal)
checkconvention(__fastcall)
checkconvention(__thiscall)

' With PASCAL the first argument has its turn first, with the others the last one.
type Counter
    as integer n, filler(0 to 4)
    declare function inc() as integer
end type
function Counter.inc() as integer
    n += 1
    return n
end function
function inorder pascal (byval a as Counter, byval b as integer, byval c as Counter, byval d as integer) as integer
    return a.n * 1000 + b * 100 + c.n * 10 + d
end function
function fromlast(byval a as Counter, byval b as integer, byval c as Counter, byval d as integer) as integer
    return a.n * 1000 + b * 100 + c.n * 10 + d
end function
dim as Counter counted
print inorder(counted, counted.inc(), counted, counted.inc()); fromlast(counted, counted.inc(), counted, counted.inc())
