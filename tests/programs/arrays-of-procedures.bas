' zqc: -w none
' "()" behind an array of pointers to procedures names the whole array, in fields as in variables; an index calls.
type Handler as function(n as integer = 1) as integer
type Menu
	items(1 to 2) as Handler
	more(any) as Handler
	static common_(1 to 2) as Handler
	declare sub tell()
end type
dim Menu.common_(1 to 2) as Handler

function twice(n as integer) as integer
	return n * 2
end function
function thrice(n as integer) as integer
	return n * 3
end function
sub show(h() as Handler)
	print lbound(h); ubound(h); ":";
	for i as integer = lbound(h) to ubound(h)
		print h(i)(10);
	next
	print
end sub
sub Menu.tell()
	show items() : show this.more() : show common_()
	print items(2)(); this.more(3)(2)
	redim preserve more(3 to 5)
	more(5) = @twice
end sub

dim as Menu m
dim as Menu ptr p = @m
function chosen(p as Menu ptr) byref as Menu
	return *p
end function
m.items(1) = @twice : m.items(2) = @thrice
redim p->more(3 to 4)
m.more(3) = @thrice : p->more(4) = @twice
Menu.common_(1) = @thrice : m.common_(2) = @thrice

show m.items() : show p->items() : show p[0].more() : show chosen(p).items() : show p->common_()
with *p
	show .items() : show .more()
	print .items(1)(4); .items(1)()
end with
m.tell()
show m.more()
print lbound(m.more()); ubound(p->more()); ubound(p->more); sizeof(m.items()) = sizeof(any ptr)

dim as Menu copy
open "menu.tmp" for binary as #1
put #1, , m.items()
put #1, , p->items()
print lof(1) = 4 * sizeof(any ptr)
get #1, 1, copy.items()
close #1
kill "menu.tmp"
show copy.items()
erase p->more(), copy.items()
print ubound(m.more); copy.items(1) = 0
