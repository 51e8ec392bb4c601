' zqc: -maxerr inf
' Results set in two ways, calls with wrong arguments, constructors called late.
type T
	x as integer
	declare constructor()
	declare constructor(n as integer)
	declare sub method()
	declare property p() as integer
	declare property q(n as integer)
	declare property text() as string
end type
sub T.method() : end sub
property T.p() as integer : return x : end property
property T.q(n as integer) : x = n : end property
property T.text() as string : return "" : end property
constructor T()
	x = 1
	constructor(5) ' error 169: CONSTRUCTOR() chain call not at top of constructor
end constructor
constructor T(n as integer)
	base(1) ' error 295: CLASS, TYPE or UNION not derived
end constructor
function a() as T
	function = T()
	return T() ' error 178: RETURN mixed with 'FUNCTION =' or EXIT FUNCTION (using both styles together is unsupported when returning objects with constructors)
end function
function b() as T
	return T()
	function = T() ' error 179: 'FUNCTION =' or EXIT FUNCTION mixed with RETURN (using both styles together is unsupported when returning objects with constructors)
end function
function c() as T
	return T()
	exit function ' error 180: Missing RETURN to copy-construct function result
end function
function d() byref as integer
	dim local_ as integer
	return local_ ' error 272: Local symbols can't be referenced
end function
function e() byref as integer
	return 5 ' error 24: Invalid data types
end function
sub s(n as integer)
	constructor(5) ' error 165: Illegal outside a CONSTRUCTOR block
	base(5) ' error 165: Illegal outside a CONSTRUCTOR block
	base.x = 5 ' error 294: Illegal outside a CLASS, TYPE or UNION method
	function = 5 ' error 17: Syntax error
	return 5 ' error 17: Syntax error
end sub
function f() as integer
	operator = 5 ' error 144: Illegal outside an OPERATOR block
	property = 5 ' error 193: Illegal outside a PROPERTY block
	return ' error 9: Expected expression
end function
sub over overload (n as integer) : end sub
sub over(n as string) : end sub
sub none() : end sub
dim o as T, any1 as any ptr
f = 1 ' error 317: Function result assignment outside of the function
s ' error 1: Argument count mismatch
s 1, 2 ' error 1: Argument count mismatch
s() ' error 1: Argument count mismatch
none 1 ' error 3: Expected End-of-Line
o.method() print 1 ' error 3: Expected End-of-Line
over any1 ' error 99: No matching overloaded function, OVER()
over 1, 2 ' error 1: Argument count mismatch
T.method() ' error 214: Member isn't static
o.method(1) ' error 7: Expected ')'
o.p = 5 ' error 195: PROPERTY has no SET method/accessor
print o.q ' error 194: PROPERTY has no GET method/accessor
select case as const 1
	o.method() ' error 62: Statement in between SELECT and first CASE
case 1
end select
namespace inner
	o.method() ' error 122: Illegal inside a NAMESPACE block
	delete any1 ' error 122: Illegal inside a NAMESPACE block
end namespace
o.nothing() ' error 18: Element not defined, nothing
o.x 5 ' error 10: Expected '='
swap o.x, f() ' error 24: Invalid data types
swap o.p, o.x ' error 24: Invalid data types
dim line1 as string
swap line1, o.text ' error 24: Invalid data types
swap line1, left(line1, 1) ' error 24: Invalid data types
swap o.x, cast(integer, line1) ' error 24: Invalid data types
undeclared 5 ' error 42: Variable not declared, undeclared
function = 5 ' error 254: Illegal outside a FUNCTION block
property = 5 ' error 193: Illegal outside a PROPERTY block
