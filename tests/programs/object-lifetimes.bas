' Root, fields and array elements are constructed in order and destroyed in the exact reverse.
type Part
	static made as integer
	id as integer
	declare constructor()
	declare destructor()
end type
dim Part.made as integer
constructor Part()
	made += 1
	id = made
	print "+"; str(id);
end constructor
destructor Part()
	print "-"; str(id);
end destructor

type Root
	p as Part
end type
type Whole extends Root
	q as Part
	r(0 to 2) as Part
end type

sub test()
	dim w as Whole
	print " |";
end sub

sub once()
	static s as Part
	print " s"; str(s.id);
end sub

test()
print
once() : once()
print
dim shared g1 as Part
dim shared g2 as Part
print "end"
