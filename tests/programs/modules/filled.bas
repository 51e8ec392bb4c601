dim shared n as integer
print "statements"; n
dim shared twice as integer
sub fill() constructor
	n = 5
end sub
sub fillmore() constructor
	twice = 2 * n
end sub
print "more"; n; twice
function filled() as integer
	return n
end function
