' A method's field hides the type of its name: which of them SIZEOF takes, and what "." doesn't lead to.
type Item
	x as long
	declare sub show()
end type
type Id
	digits(5) as long
end type
type Part extends Item
	size as long
end type
type Callback as sub()
type Box
	item as Item ptr
	id as long
	text as string
	callback as Callback
	part(5) as Part
	declare sub fill()
end type
type Text
	letters(5) as long
end type
sub Box.fill()
	print sizeof(Item) ' warning 37(2): Ambigious sizeof(), referring to type ITEM, instead of field ITEM
	print sizeof(Id) ' warning 37(2): Ambigious sizeof(), referring to field ID, instead of type ID
	print len(text); sizeof(Callback); sizeof(Item ptr)
	item.x = 1 ' error 209: Illegal non-static member access
	item.show() ' error 214: Member isn't static
	part.size = 1 ' error 73: Array access, index expected
	id.digits(0) = 1 ' error 10: Expected '='
end sub
