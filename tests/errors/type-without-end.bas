' zqc: -maxerr inf
' What can be no member ends the type. The declarations that it took for its own are the module's again.
type Job
	as integer id

type Queue
	declare sub add(id as integer)
	as integer count
end type
enum Colour
	red, green
end enum
const LIMIT = 5
dim shared as Queue waiting ' error 19: Expected 'END TYPE' or 'END UNION'
sub Queue.add(id as integer)
	if id < LIMIT then count += 1
end sub
waiting.add(green)
dim as Job first
first.id = 1

type Animal extends object
	declare virtual function speak() as string
type Dog extends Animal ' error 19: Expected 'END TYPE' or 'END UNION'
	declare function speak() as string override
end type
function Animal.speak() as string
	return ""
end function
function Dog.speak() as string
	return "woof"
end function

type Library
	as integer handle
extern "C" ' error 19: Expected 'END TYPE' or 'END UNION'
	declare function labs(byval n as long) as long
end extern
print labs(first.id)

' Fields may be named like those statements.
type Words
	extern as integer
	operator as integer
	dim shared as integer
	dim sub as integer
end type

' Fields may refer to the type itself, wherever the lines begin.
type Shape
enum Kind : circle : end enum
dim form as Shape.Kind
dim outer as Shape const ptr
end type
