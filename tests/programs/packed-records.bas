' Without padding, all types stand at odd addresses. Some processors have instructions that fault there.

type Numbers
    real(0 to 4) as double
    whole as longint
    declare function sum( ) as double
end type

type Shape extends object
    size as double
    text as string
    declare virtual function area( ) as double
end type

type Square extends Shape
    declare virtual function area( ) as double override
end type

type Packed field = 1
    first as byte
    nums as Numbers
    sq as Square
    list(any) as double
    texts(0 to 1) as string
    brief as single
    place as double ptr
end type

function Numbers.sum( ) as double
    dim total as double
    for i as long = 0 to 4
        total += real(i)
    next
    return total + whole
end function

function Shape.area( ) as double
    return 0
end function

function Square.area( ) as double
    return size * size
end function

function filled( byval start as double ) as Numbers
    dim n as Numbers
    for i as long = 0 to 4
        n.real(i) = start + i
    next
    n.whole = 100
    return n
end function

function taken( byval before as double, byval n as Numbers, byval behind as single ) as double
    return before + n.sum( ) + behind
end function

sub change( byref real as double, byref whole as longint, byref brief as single )
    real *= 2
    whole += 1
    brief -= 0.5
end sub

sub count( byref i as double )
    for i = 1 to 2 step 0.5
        print i;
    next
    print
end sub

function changed( a() as double ) as double
    a(1) = a(0) + 0.5
    return a(ubound( a ))
end function

function compare cdecl( byval a as double ptr, byval b as double ptr ) as long
    return sgn( *a - *b )
end function

extern "C"
    declare sub qsort( byval as any ptr, byval as uinteger, byval as uinteger, byval as any ptr )
end extern

dim r as Packed, p as Packed ptr = new Packed, all(0 to 2) as Packed
r.nums = filled( 1.5 )
r.brief = 2.5
print r.nums.sum( ); taken( r.nums.real(1), r.nums, r.brief )
change( r.nums.real(1), r.nums.whole, r.brief )
count( r.nums.real(2) )
print changed( r.nums.real() ); r.nums.real(1); r.nums.whole; r.brief

r.sq.size = 3
r.sq.text = "a"
r.sq.text += "b"
r.texts(1) = r.sq.text + "c"
swap r.texts(0), r.texts(1)
print cast( Shape ptr, @r.sq )->area( ); " "; r.texts(0); len( r.texts(1) )

redim r.list(1 to 3)
r.list(3) = 0.25
redim preserve r.list(1 to 5)
r.place = @r.nums.real(4)
*r.place -= 0.125
print r.list(3); *r.place

*p = r
for i as long = 0 to 2
    all(i) = *p
    all(i).nums.real(0) = i / 4
    with all(i)
        .nums.whole shl= i
        swap .nums.real(0), .nums.real(3)
    end with
next
print all(2).nums.real(3); all(2).nums.whole; all(1).list(3); all(0).sq.area( ); " "; all(1).texts(0)
delete p

dim bytes(0 to 40) as ubyte
dim d as double ptr = cast( double ptr, @bytes(3) )
for i as long = 0 to 3
    d[i] = 4 - i
next
qsort( d, 4, sizeof( double ), @compare )
poke longint, @bytes(11), peek( longint, @bytes(27) )
print d[0]; d[1]; d[2]; d[3]
