' Each property counts by itself: that another one can be set says nothing.
type Spot
	as integer n
	declare property readonly() as integer
	declare property writeonly(value as integer)
	declare property element(index as integer) as integer
	declare property slot(index as integer, value as integer)
	declare property both() as integer
	declare property both(value as integer)
	declare property both(index as integer) as integer
	declare property both(index as integer, value as integer)
	declare property place() byref as integer
	declare sub inside()
end type
sub Spot.inside()
	readonly = 5 ' error 195: PROPERTY has no SET method/accessor
	print writeonly ' error 194: PROPERTY has no GET method/accessor
	both += 1 ' error 10: Expected '=', found '+' (a PROPERTY takes only =)
	this.both shl= 1 ' error 10: Expected '=', found 'shl' (a PROPERTY takes only =)
end sub
dim as Spot s
s.readonly = 5 ' error 195: PROPERTY has no SET method/accessor
print s.writeonly ' error 194: PROPERTY has no GET method/accessor
s.element(1) = 5 ' error 197: PROPERTY has no indexed SET method/accessor
print s.slot(1) ' error 196: PROPERTY has no indexed GET method/accessor
s.slot = 5 ' error 195: PROPERTY has no SET method/accessor
s.both(2) &= 5 ' error 10: Expected '=', found '&' (a PROPERTY takes only =)
s.writeonly -= 5 ' error 10: Expected '=', found '-' (a PROPERTY takes only =)
s.place += 5
with s
	.both *= 2 ' error 10: Expected '=', found '*' (a PROPERTY takes only =)
	print .element ' error 194: PROPERTY has no GET method/accessor
end with

dim spot as Spot ' error 4: Duplicated definition, spot (spot is a type)
spot.n = 5
spot.inside()
