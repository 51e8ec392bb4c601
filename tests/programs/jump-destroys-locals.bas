' Jumps out of blocks and backwards destroy what they leave: innermost first, last declared first.
type T
	name as string
	declare constructor(byref n as const string)
	declare destructor()
end type
constructor T(byref n as const string)
	name = n
end constructor
destructor T()
	print "~"; name;
end destructor

sub leave()
	dim a as T = T("a")
	dim b as T = T("b")
	scope
		dim c as T = T("c")
		scope
			dim d as T = T("d")
			dim e as T = T("e")
			exit sub
		end scope
	end scope
end sub

sub choose(n as integer)
	dim a as T = T("a")
	scope
		dim b as T = T("b")
		on n goto first, second
		print "none";
	end scope
first:
	print " first";
second:
end sub

sub again()
	dim n as integer
back:
	dim o as T = T("o")
	n += 1
	if n < 3 then goto back
	print " end";
end sub

leave()
print
for n as integer = 0 to 2
	choose(n)
	print
next
again()
print
for i as integer = 1 to 3
	dim l as T = T(str(i))
	if i = 2 then continue for
	print "."; 
next
print
