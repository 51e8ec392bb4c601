' Who takes an array of a fixed size whole sees its elements and bounds, whichever module has it.
' library: modules/arrays.bas
#inclib "arrays"
type Table
	static cells(-1 to 1) as double
	as long rows
end type
extern numbers(1 to 3) as long
extern texts(0 to 1, 5 to 6) as string
extern here(1 to 2) as long
extern nowhere(1 to 3) as long
extern import grown() as short  ' Windows could find it in a DLL, too

sub show(a() as long)
	print lbound(a); ubound(a); a(2)
end sub
private sub nevercalled()
	show nowhere()
end sub

dim second as integer = 2
show numbers()
print lbound(texts, second); ubound(texts, second); lbound(Table.cells, second - 1)
open "whole-arrays.tmp" for binary as #1
put #1, , numbers()
put #1, , Table.cells()
print lof(1)
numbers(3) = 0
get #1, 1, numbers()
close
kill "whole-arrays.tmp"
print numbers(3); " "; texts(1, 5)
erase numbers, texts
print numbers(3); len(texts(1, 5))

show here()
dim shared here(1 to 2) as long = {4, 5}
show here()
grown(1) += 2
print grown(1); grown(2); ubound(grown)
