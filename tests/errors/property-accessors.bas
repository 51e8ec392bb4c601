' Each property counts by itself: that another one can be set says nothing.
type Spot
	as integer n
	declare property readonly() as integer
	declare property writeonly(value as integer)
	declare property element(index as integer) as integer
	declare property slot(index as integer, value as integer)
	declare sub inside()
end type
sub Spot.inside()
	readonly = 5 ' error 195: PROPERTY has no SET method/accessor
	print writeonly ' error 194: PROPERTY has no GET method/accessor
end sub
dim as Spot s
s.readonly = 5 ' error 195: PROPERTY has no SET method/accessor
print s.writeonly ' error 194: PROPERTY has no GET method/accessor
s.element(1) = 5 ' error 197: PROPERTY has no indexed SET method/accessor
print s.slot(1) ' error 196: PROPERTY has no indexed GET method/accessor
s.slot = 5 ' error 195: PROPERTY has no SET method/accessor
with s
	print .element ' error 194: PROPERTY has no GET method/accessor
end with

dim spot as Spot ' error 4: Duplicated definition, spot
spot.n = 5
spot.inside()
