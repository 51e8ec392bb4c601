' Where blocks begin and end is told by their words alone.
sub aliases()
type Count as long
dim as Count n = 5
print "sub"; n : end sub
function twice(n as integer) as integer
return n * 2
end function
sub callpointer()
dim as function(n as integer) as integer p = @twice
print p(4) : end sub

aliases()
callpointer()
for i as integer = 1 to 2
type Short_ : as long value : end type
dim as Short_ s = (i)
print "for"; s.value : next
dim as integer n
do
type Limit as integer
n += 1
print "do"; cast(Limit, n) : loop until n = 2
if n = 2 then
type Yes as integer
print "if"; cast(Yes, 1) : end if
scope
type Inner as byte
print "scope"; sizeof(Inner) : end scope

' declare comes far below, and belongs to another type
#if 0
declare sub nothing()
#endif
type Shape
declare sub show()
as integer sides
end type
sub Shape.show()
print "sides"; sides
end sub
dim as Shape s = (3)
s.show()
