' How arguments travel: structures by value and by reference, objects through constructors, arrays as descriptors.
type P
  x as integer
  y as integer
end type
type C
  n as integer
  declare constructor()
  declare constructor( v as integer )
  declare constructor( byref o as const C )
  declare destructor()
  declare operator let( byref o as const C )
end type
constructor C() : n = -1 : print "ctor"; n : end constructor
constructor C( v as integer ) : n = v : print "ctor"; n : end constructor
constructor C( byref o as const C ) : n = o.n + 100 : print "copy"; n : end constructor
destructor C() : print "dtor"; n : end destructor
operator C.let( byref o as const C ) : print "let"; n; o.n : n = o.n : end operator

function mkp( a as integer, b as integer ) as P
  dim r as P
  r.x = a : r.y = b
  return r
end function
sub byv( byval q as P ) : q.x += 1 : print q.x; q.y : end sub
sub byr( byref q as P ) : q.x += 1 : print q.x; q.y : end sub
sub cbyv( byval q as C ) : print "cbyv"; q.n : end sub
sub cbyr( byref q as C ) : print "cbyr"; q.n : end sub
function mkc( v as integer ) as C
  return C( v )
end function
function mkc2( v as integer ) as C
  dim t as C = v : mkc2 = t
end function
dim shared g as integer = 5
function rf() byref as integer
  return g
end function
sub tenfold( a() as integer ) : a(1) = a(1) * 10 : print a(1) : end sub
type F
  v(1 to 3) as integer
  dyn( any ) as integer
end type

type SMALL
  v as byte
  declare constructor( n as integer )
end type
constructor SMALL( n as integer ) : v = n : end constructor
sub small_defaults( byref r as const SMALL = 7, byval v as SMALL = 8 ) : print r.v; v.v : end sub

' A parameter BYREF may go on to another variable.
sub moves( byref a as integer, byref b as integer )
  a += 1
  @a = @b
  a += 10
  @a -= 1
  a += 100
  swap @a, @b
  b += 1000
  print a; b
end sub

dim p1 as P = mkp( 1, 2 )
byv p1 : byr p1 : byr mkp( 7, 8 ) : byv mkp( 9, 10 )
print "--"
dim c1 as C = 3
cbyv c1
cbyr c1
cbyr 44
cbyv 45
cbyr mkc( 46 )
cbyv mkc2( 47 )
c1 = mkc( 48 )
print "--"
print rf()
rf() = 9
print g
dim ar(1 to 3) as integer = { 1, 2, 3 }
tenfold ar()
dim ff as F
ff.v(1) = 6
tenfold ff.v()
redim ff.dyn(1 to 2)
ff.dyn(1) = 8
tenfold ff.dyn()
print ff.v(1); ff.dyn(1)
mkc( 50 )
small_defaults
dim as integer moved(1 to 3) = { 1, 2, 3 }
moves( moved(1), moved(3) )
print moved(1); moved(2); moved(3)
print "end"
