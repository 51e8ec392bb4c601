' Short structures come back in registers, which can hold more than the structure has.
type NUMBER
    n as long
end type
type TRIPLE
    as byte a, b, c
end type
type POINT
    as integer x, y
end type
type REALS
    as single x, y, z
end type

function numbered( n as long ) as NUMBER
    return type<NUMBER>( n )
end function
function triple_( n as byte ) as TRIPLE
    return type<TRIPLE>( n, n + 1, n + 2 )
end function
function at( x as integer ) as POINT
    return type<POINT>( x, -x )
end function
function choose( c as boolean ) as POINT
    if c then return at( 1 ) else return at( 2 )
end function
function reals_( x as single ) as REALS
    return type<REALS>( x, x * 2, x * 3 )
end function

dim numbers(0 to 2) as NUMBER = { (1), (2), (3) }
numbers(0) = numbered( 7 )
print numbers(0).n; numbers(1).n; numbers(2).n

dim triples(0 to 2) as TRIPLE = { (1, 2, 3), (4, 5, 6), (7, 8, 9) }
triples(1) = triple_( 20 )
print triples(0).c; triples(1).a; triples(1).c; triples(2).a; triples(2).b

dim points(0 to 2) as POINT, i as integer = 3
points(i \ 2) = at( 5 )
print points(0).x; points(1).x; points(1).y; points(2).x
print choose( true ).x; choose( false ).y

dim reals(0 to 1) as REALS = { (1, 2, 3), (4, 5, 6) }
reals(0) = reals_( 1.5 )
print reals(0).x; reals(0).z; reals(1).x

' The base of such a result, and the result as a constant
type LABELLED extends NUMBER
    text as long
end type
type PLACED extends LABELLED
    x as single
end type
function labelled_( n as long ) as LABELLED
    dim r as LABELLED
    r.n = n : r.text = -n
    return r
end function
function placed_( n as long ) as PLACED
    dim r as PLACED
    r.n = n : r.text = -n : r.x = n / 2
    return r
end function
sub show_( byval a as NUMBER, byval b as LABELLED )
    print a.n; b.n; b.text
end sub
show_ placed_( 1 ), placed_( 2 )
show_ labelled_( 3 ), labelled_( 4 )
print cast( NUMBER, labelled_( 5 ) ).n; cast( LABELLED, placed_( 6 ) ).text; cast( const LABELLED, labelled_( 7 ) ).n
with cast( NUMBER, placed_( 7 ) )
    .n += 1
    print .n
end with
