' zqc: -maxerr inf
dim as integer a, b, c, list(1)
type P
	as integer x, y
	z(2) as integer
end type
union U
	as integer x, y
end union
dim p1 as P, u1 as U
const k = 2
let a = 5 ' error 146: Only valid in -lang deprecated or zqlite or qb
let(a, b, c) = p1 ' error 269: Arrays are not allowed, at the 3rd element of LET()
let(a) = 5 ' error 24: Invalid data types
let() = p1 ' error 14: Expected identifier
let(a, b, , c) = p1 ' error 266: Too many elements
let(a) = u1 ' error 268: UNIONs are not allowed
let(k) = p1 ' error 24: Invalid data types
let(a = p1 ' error 7: Expected ')'
a 1 ' error 10: Expected '='
a + 1 ' error 10: Expected '='
a <> 1 ' error 10: Expected '='
5 = a ' error 146: Only valid in -lang deprecated or zqlite or qb
a = ' error 9: Expected expression
k = 2 ' error 119: Cannot modify a constant
list = 5 ' error 73: Array access, index expected
list(1) 5 ' error 10: Expected '='
p1 = 5 ' error 181: Invalid assignment/conversion
a = p1 ' error 181: Invalid assignment/conversion
a += "x" ' error 20: Type mismatch
a = (5 ' error 7: Expected ')'
a = 5) ' error 3: Expected End-of-Line
a = 5 6 ' error 3: Expected End-of-Line
a.b = 5 ' error 265: Symbol not a CLASS, ENUM, TYPE or UNION type
p1.nothing = 5 ' error 18: Element not defined, nothing
.x = 1 ' error 8: Undefined symbol, x
..y = 1 ' error 8: Undefined symbol, y
with 5 ' error 24: Invalid data types
	.x = 1
end with
with p1
	.x = 1
	.absent = 1 ' error 18: Element not defined, absent
end with
type BITS
	count : 30 as ulong
	set : 1 as const boolean
	kind : 1 as const ubyte
end type
dim bits1 as BITS
bits1.set = true ' error 119: Cannot modify a constant
bits1.kind = 1 ' error 119: Cannot modify a constant
