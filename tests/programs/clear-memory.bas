' CLEAR counts in bytes, whatever the variable holds.
sub clearparts()
	dim a(3) as long = {-1, -1, -1}
	clear a(0), 0, 4
	clear a(1), 1, 2
	clear a(2), 1, 0
	print a(0); a(1); a(2); a(3)
end sub
clearparts()
