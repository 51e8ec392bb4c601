' A counter that is an object is constructed once, with its first value, and destroyed once.
type Spot
	n as integer
	declare constructor(v as integer = 0)
	declare destructor()
	declare operator for(byref by_ as Spot)
	declare operator step(byref by_ as Spot)
	declare operator next(byref last as Spot, byref by_ as Spot) as integer
end type
dim shared as integer alive
constructor Spot(v as integer)
	n = v : alive += 1 : print "+"; str(n);
end constructor
destructor Spot()
	alive -= 1 : print "-"; str(n);
end destructor
operator Spot.for(byref by_ as Spot)
end operator
operator Spot.step(byref by_ as Spot)
	n += by_.n
end operator
operator Spot.next(byref last as Spot, byref by_ as Spot) as integer
	return n <= last.n
end operator

for s as Spot = 10 to Spot(14) step 3
	print " at"; s.n; alive; " ";
next
print " left"; alive
