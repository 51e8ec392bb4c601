' zqc: -maxerr inf
' What an error says of blocks: which one is open, or why none is.
type Disc
	radius as double
	function area() as double ' error 19: Expected 'END TYPE' or 'END UNION', found 'function' (a TYPE takes a DECLARE, the body stands below: function DISC.area)
		dim scale as function(n as double) as double
		return 3 * radius * radius
	end function
	private sub draw()
		print radius
	end sub
	constructor()
		radius = 1
	end constructor
	title as string
end type
dim d as Disc
d.title = "disc " & d.area()

type Ring
	width as long
	sub show() ' error 19: Expected 'END TYPE' or 'END UNION', found 'sub' (a TYPE takes a DECLARE, the body stands below: sub RING.show)
end type
sub Ring.show()
	print width
end sub

type Jar
	size as long
type ' error 19: Expected 'END TYPE' or 'END UNION', found 'type' (the TYPE in line 28 is open)
dim j as Jar
print j.size

sub report(n as long)
	for i as long = 1 to n
		if n > 5 then print "big"
			print "more"
		end if ' error 110: END IF without IF, found 'end' (the IF in line 36 ended there, with what stands behind THEN)
	next
	next ' error 107: NEXT without FOR
	loop ' error 106: LOOP without DO
	wend ' error 108: WEND without WHILE
	end select ' error 111: END SELECT without SELECT
	select case n
	case 1
		if n then
	end select ' error 32: Expected 'END IF', found 'end' (the IF in line 46 is open)
end sub

' A misspelt keyword may have been none.
score ' error 42: Variable not declared, score
sub tell()
	print "none"
end sub
tell()

extern "C"
function three() as long
	return 3
end extern ' error 126: Expected 'END FUNCTION', found 'end' (the FUNCTION in line 58 is open)
print three()
namespace Shapes
sub four()
	print 4
end namespace ' error 125: Expected 'END SUB', found 'end' (the SUB in line 63 is open)
Shapes.four()

' Fields may be named like a method's first word.
type Words
	sub as long
	constructor(5) as long
	operator(5) as long
end type

' A field may have that name.
type Builder
	constructor(5) as long
end type
/'
end sub
'/

' What ends a block around a type, or a procedure, does so although their own end is missing.
type Shape
	union
		as long whole
end type ' error 19: Expected 'END TYPE' or 'END UNION', found 'end' (the UNION in line 85 is open)
extern "C"
type Spot
	as long x
end extern ' error 19: Expected 'END TYPE' or 'END UNION', found 'end' (the TYPE in line 89 is open)
dim sh as Shape, at as Spot
namespace Tales
	sub last()
		print "last"
	sub ' error 61: Illegal inside functions (the SUB in line 94 is open)
end namespace
Tales.last()

' The method has one report, although its own end is missing, too.
type Tin
	size as long
	sub fill() ' error 19: Expected 'END TYPE' or 'END UNION', found 'sub' (a TYPE takes a DECLARE, the body stands below: sub TIN.fill)
		size = 5
end type
sub behind()
end sub

' A stray end inside a type ends neither.
sub light()
	type Lamp
		watts as long
end sub ' error 19: Expected 'END TYPE' or 'END UNION', found 'sub' (the TYPE in line 111 is open)
	end type
	dim l as Lamp
	print l.watts
end sub
