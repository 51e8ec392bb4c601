' A fixed-length string passed by reference changes its own element, even when the call moves the index.
dim shared i as integer
dim shared calls as integer
dim fs(0 to 1) as string * 4

sub foo(byref s as string)
	s = "x" + s
	i = 1
end sub
function following() as integer
	calls += 1
	return calls
end function

fs(0) = "ab" : fs(1) = "cd"
i = 0
foo fs(i)
print "["; rtrim(fs(0)); "]["; rtrim(fs(1)); "]"
foo fs(following())
print "["; rtrim(fs(0)); "]["; rtrim(fs(1)); "]"; calls
