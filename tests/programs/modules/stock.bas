extern stock() as integer
dim stock() as integer
sub fill()
	redim preserve stock(1 to 5)
	stock(3) = 33
end sub
