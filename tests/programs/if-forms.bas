' IF in one line and in blocks, with objects, jumps and statements behind it.
type T
	n as integer
	declare constructor(n as integer)
	declare destructor()
end type
constructor T(n as integer) : this.n = n : print "+"; n; : end constructor
destructor T() : print "-"; n; : end destructor
for i as integer = 0 to 2
	if i = 1 then dim a as T = 1 : print "one"; else if i = 2 then print "two"; else dim b as T = 9 : print "zero";
	print
next
if T(1).n = 1 then print "yes" else print "no"
if T(2).n = 1 then
	print "a"
elseif T(3).n = 3 then
	print "b"
else
	print "c"
end if
if 0 then : print "never" : end if
if 1 then : print "colon" : else : print "no" : end if
if 0 then
elseif 0 then
else
	if 1 then print "nested"
end if
if 1 then if 0 then print "x" else print "inner else"
if 1 then print "a"; : print "b"
if "a" < "b" andalso not (2 > 3) then print "c" end if
if 0 then print 1 else
print "end"
if 1 then goto done
print "skipped"
done: print "done"
