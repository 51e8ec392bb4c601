' zqc: -maxerr inf
' Each header is refused, or corrected, for one reason; bodies of refused ones are not read.
type T
	x as integer
	declare sub known(n as integer)
	declare static sub shared_()
	declare constructor cdecl (n as integer, ...) ' error 143: Vararg parameters are not allowed in overloaded functions, T.constructor(as integer, ...)
	declare virtual sub m() ' error 221: Method declared VIRTUAL, but UDT does not extend OBJECT
	declare abstract sub m2() ' error 222: Method declared ABSTRACT, but UDT does not extend OBJECT
end type
type O extends object
	x as integer
	declare static constructor() ' error 213: Member cannot be static
	declare abstract constructor(n as integer) ' error 210: Constructor declared ABSTRACT
	declare virtual constructor(n as string) ' error 211: Constructor declared VIRTUAL
	declare const constructor(n as integer, m as integer) ' error 314: CONST used on constructor (not needed)
	declare abstract destructor() ' error 212: Destructor declared ABSTRACT
	declare sub plain()
	declare abstract sub nobody_()
	declare static property p() as integer ' error 213: Member cannot be static
	declare sub plain2() override ' error 223: Not overriding any virtual method
end type

declare constructor T() ' error 17: Syntax error
declare sub s() byref as integer ' error 17: Syntax error
declare sub empty alias "" () ' error 304: ALIAS name string is empty
declare sub nolib lib "" () ' error 305: LIB name string is empty
declare sub number alias 5 () ' error 17: Syntax error
declare sub many cdecl (...) ' error 313: the first parameter in a procedure may not be vararg, at parameter 1 (...) of many()
declare sub vararg stdcall (n as integer, ...) ' error 312: vararg parameters are only allowed in CDECL procedures, at parameter 2 (...) of vararg()
sub draw() ' error 4: Duplicated definition
end sub
sub abs() ' error 4: Duplicated definition
end sub
sub early constructor 100 ' error 189: Invalid priority attribute
end sub
sub late constructor 65536 ' error 189: Invalid priority attribute
end sub
sub half constructor 1.5 ' error 189: Invalid priority attribute
end sub
sub params(n as integer) constructor ' error 1: Argument count mismatch
end sub
function result() as integer constructor ' error 17: Syntax error
	return 1
end function
private sub hidden() export ' error 17: Syntax error
end sub
static sub a() : end sub ' error 258: STATIC used on non-member procedure
const sub b() : end sub ' error 259: CONST used on non-member procedure
abstract sub c() : end sub ' error 260: ABSTRACT used on non-member procedure
virtual sub d() : end sub ' error 261: VIRTUAL used on non-member procedure
sub T.unknown() ' error 158: Declaration outside the original namespace or class
end sub
static sub T.known(n as integer) ' error 217: STATIC used here, but not the in the DECLARE statement
end sub
virtual sub O.plain() ' error 219: VIRTUAL used here, but not the in the DECLARE statement
end sub
sub O.nobody_() ' error 224: Implemented body for an ABSTRACT method
end sub

sub twice()
end sub
sub twice() ' error 4: Duplicated definition
	print undeclared ' error 42: Variable not declared, undeclared
end sub
namespace N
	constructor() ' error 168: Parent is not a class or UDT
		nonsense here
	end constructor
end namespace
property p() as integer ' error 160: Expected class or UDT identifier
	nonsense here
end property
sub outer()
	sub inner() ' error 61: Illegal inside functions (the SUB in line 74 is open)
		nonsense here
	end sub
end sub

function fixed() as string * 10 ' error 55: Fixed-len strings cannot be returned from functions
	return "a"
end function
function zero() as zstring * 10 ' error 55: Fixed-len strings cannot be returned from functions
	return "a"
end function
function nothing() as any ' error 24: Invalid data types
	return 0
end function
function untyped() as ' error 14: Expected identifier
	return 0
end function
function unset() as integer
end function ' warning 13(1): Function result was not explicitly set
function bare naked () as integer
end function
function reference() byref as integer
end function ' error 316: Byref function result not set
sub wrongend()
end function ' error 125: Expected 'END SUB'
