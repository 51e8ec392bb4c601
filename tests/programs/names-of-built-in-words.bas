' A program may name things after built-in words: "left" is its own, "left(" the function.
enum Direction : up, down, left, right : end enum
enum Shape : circle, line, point : end enum

type Box
	as long left, width
	declare function str() as string
end type
function Box.str() as string
	return str(width) & left(" from afar", 6) & left
end function

dim d as Direction = left, b as Box = (3, 4)
dim shapes(2) as string = {"round", "long", "small"}
print d; right; left("ab", 1); " "; shapes(line); " "; b.str()
select case d
case up, down : print "vertical"
case left, right : print "horizontal"
end select
