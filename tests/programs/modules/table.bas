dim shared squares(1 to 3) as integer
sub fill()
	for i as integer = 2 to 3 : read squares(i) : next
end sub
read squares(1)
fill
function square(i as integer) as integer
	return squares(i)
end function
data 1, 4, 9
