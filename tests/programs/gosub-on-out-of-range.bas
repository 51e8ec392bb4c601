' zqc: -lang qb
' ON k GOSUB without a matching label leaves nothing open for RETURN.
gosub outer
print "back"
k = 2
on k gosub a, b
print "done"
end

outer:
	k = 0
	on k gosub a, b
	print "after"
	return
a:
	print "a"
	return
b:
	print "b"
	return skip
skip:
	print "skip"
	end
