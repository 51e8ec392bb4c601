' Variables that outlive their procedure take initial values in front of bit-fields too.
type FLAGS
	count as integer
	kind as byte
	ready : 1 as long
end type
type ENTRY
	id as short
	state as FLAGS
end type
type POINT
	x as integer
	y as integer
end type
type PIXEL
	place as POINT
	lit : 1 as ubyte
end type
dim shared dot as PIXEL = ((11, 12))
dim shared plain as FLAGS = (5, 7)
dim shared fixed as const FLAGS = (8, 9)
dim shared list(1) as FLAGS = {(1, 2), (3, 4)}
dim shared entries(0 to 1) as ENTRY = {(1, (2, 3)), (4, (5, 6))}
sub count()
	static own as FLAGS = (10)
	own.count += 1
	own.ready = 1
	print own.count; own.kind; own.ready
end sub
print plain.count; plain.kind; plain.ready; fixed.count; fixed.kind
print list(0).count; list(0).kind; list(1).count; list(1).kind
print entries(0).id; entries(0).state.count; entries(1).state.kind
print dot.place.x; dot.place.y; dot.lit
count()
count()

' Constant ones keep their type in the unit that they share.
type SWITCH
	count : 30 as ulong
	on_ : 1 as const boolean = true
end type
dim s as SWITCH
print s.count; s.on_
