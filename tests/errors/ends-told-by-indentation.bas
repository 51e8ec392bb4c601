' zqc: -maxerr inf
' Code as far left as the header of an open block: the end in front of it is missing, and the module goes on.
namespace Geometry
	const SIDES = 4
	namespace Flat
		function area(side as integer) as integer
			return side * side
		end function
print area(SIDES) ' error 122: Illegal inside a NAMESPACE block
print Flat.area(2)

extern "C"
	declare function labs(byval n as long) as long
for i as integer = 1 to 3 ' error 96: Illegal inside a compound statement or scoped block (the EXTERN in line 12 is open)
	print labs(-i)
next

enum Colour
	red, green
	blue = 7
print red ' error 74: Expected 'END ENUM'
dim as Colour c = blue

type Spot
	as integer x
	as integer y
dim as Spot here = (1, 2) ' error 19: Expected 'END TYPE' or 'END UNION'
here.x = 5
print here.x

type Span
	as integer first
here.y = 5 ' error 19: Expected 'END TYPE' or 'END UNION'
dim as Span whole
whole.first = 1

' On one line, and inside.
namespace Small : print : end namespace ' error 122: Illegal inside a NAMESPACE block
enum Odd.names a, b : c = 5 : end enum ' error 17: Syntax error
print c
type Fine
	as integer a
	a = 5 ' error 17: Syntax error
	as integer b
end type
dim as Fine f
print f.b
