' SELECT CASE: ranges, relations, strings, constants, what is evaluated once.
dim shared calls as integer
function value() as integer
	calls += 1 : return 5
end function
function text(s as string) as string
	return s & "!"
end function
sub test(n as integer)
	select case n
	case 1 : print "one";
	case 2, 3, 10 to 12 : print "few";
	case is > 100, is < -5 : print "far";
	case else : print "else";
	end select
	select case as const n
	case 1 : print " 1"
	case 2 to 4, 7 : print " 2-4,7"
	case 11 : print " 11"
	case else : print " -"
	end select
end sub
test 1 : test 3 : test 11 : test 200 : test -6 : test 7
select case value()
case 1 to 4 : print "low"
case 5 : print "five"; calls
end select
select case text("b")
case text("a") : print "a"
case text("a") to text("c") : print "a to c"
end select
dim d as double = 2.5
select case d
case 2, 3 : print "no"
case 2 to 3 : print "between"
end select
dim z as zstring * 5 = "abc"
select case z
case "ab" : print "no"
case "abc" : z = "x" : print "abc"
end select
select case 5
case else : print "only else"
end select
select case as const 3u
case 3 : exit select : print "not reached"
end select
for i as integer = 1 to 3
	select case i
	case 2 : continue for
	end select
	print i;
next
print
dim w as wstring * 4 = "ab"
select case w
case "ab" : print "wide"
end select
select case as const -3
case -5 to -1 : print "negative"
end select
dim b as boolean = true
select case b
case true : print "true"
end select
function address() as const integer ptr : return 0 : end function
select case address()
case 0 : print "null"
end select
