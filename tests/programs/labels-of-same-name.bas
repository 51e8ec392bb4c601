' Main code may jump ahead to a label whose name a procedure uses for its own.
dim shared as integer n = 1
if n then goto done
print "skipped"
sub work()
	if n = 2 then goto done
	scope
		print "first"
	end scope
	done: print "work"
end sub
done:
work()
n = 2
work()

' In a method a label hides neither a member nor a global variable.
type T
	as integer size
	declare sub grow()
end type
type U extends T
	declare sub shrink()
end type
sub T.grow()
	size: size += 1
	if this.size < 3 then goto size
	n: n += 1
	if n < 6 then goto n
	print size; n
end sub
sub U.shrink()
	if size = 0 then goto size
	print "shrink"
	size: size -= 1
	print size
end sub
dim as U u1
u1.grow()
u1.shrink()
