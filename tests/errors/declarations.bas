' zqc: -maxerr inf
dim nothing ' error 147: Default types or suffixes are only valid in -lang deprecated or zqlite or qb
dim x as integer, x as string ' error 4: Duplicated definition, x
dim big as integer * 5 ' error 17: Syntax error
dim u as unsigned string ' error 17: Syntax error
dim p as const integer ' error 237: Expected initializer
dim q as const integer const ' error 273: Expected 'PTR' or 'POINTER'
dim v as any ' error 24: Invalid data types
dim w as integer<24> ' error 310: Invalid size
dim w2 as integer<32 ' error 309: Expected '>'
dim f as function() ' error 68: Expected explicit result type
dim s as sub() as integer ' error 17: Syntax error
dim t as string * 0 ' error 17: Syntax error
dim c as string * variable ' error 42: Variable not declared, variable
dim n as integer ptr ptr ptr ptr ptr ptr ptr ptr ptr ' error 274: Too many levels of pointer indirection
dim f1% as integer ' warning 44(1): Suffix ignored,
dim as integer f2% ' warning 44(1): Suffix ignored,
dim print as integer ' error 4: Duplicated definition
dim abs as integer ' error 4: Duplicated definition
dim 5 as integer ' error 14: Expected identifier
dim a1(5 to 1) as integer ' error 182: Invalid array subscript
dim a2(1, 2, 3, 4, 5, 6, 7, 8, 9) as integer ' error 49: Too many array dimensions & warning 23(3): Array too large for stack, consider making it var-len or SHARED
dim a3(any, 5) as integer ' error 94: Expected 'ANY'
dim a4(... to 5) as integer ' error 282: Can't use ... as lower bound
dim a5(...) as integer ' error 281: Must have initializer with array with ellipsis bound
dim a6(...) as integer = any ' error 280: Can't use ANY as initializer in array with ellipsis bound
dim a7(1 to 3 as integer ' error 7: Expected ')'
dim a8() as integer = {1} ' error 75: Var-len arrays cannot be initialized
dim a9(1 to 2) as integer = {1, 2, 3} ' error 65: Expected '}'
dim b1(1, 1) as integer = {1, 2, 3, 4} ' error 64: Expected '{'
dim b2 as integer = {1} ' error 63: Expected array
dim b3 as integer = "x" ' error 24: Invalid data types
dim b4 as string = 5 ' error 24: Invalid data types
dim b5 as string = any ' error 24: Invalid data types
dim b6 as integer = ' error 9: Expected expression
type table
	as integer cells(1), rows
end type
dim b7 as table = (1, 2) ' error 64: Expected '{', found '1'
dim byref r1 as integer ' error 320: Reference not initialized
dim byref r2(5) as integer ' error 322: Array of references - not supported yet
function one() as integer : return 1 : end function
dim byref r3 as integer = one() ' error 24: Invalid data types
dim shared g1 as integer = one() ' error 11: Expected constant
dim shared g0 as integer
dim shared g3 as integer = cast(uinteger, @g0)
dim shared g4 as single = cast(uinteger, @g0) ' error 11: Expected constant
dim shared g5 as ubyte = cast(uinteger, @g0) ' error 11: Expected constant
dim shared g2 as string = "x" ' error 87: Var-len strings cannot be initialized
redim a1(5) ' error 54: Expected var-len array, a1
redim nope ' error 63: Expected array, nope
redim nope2(5) ' error 147: Default types or suffixes are only valid in -lang deprecated or zqlite or qb
redim preserve a9(5) ' error 54: Expected var-len array, a9
public redim z1(5) as integer ' error 216: The PRIVATE and PUBLIC attributes are not allowed with REDIM, COMMON or EXTERN
common z2(5) as integer ' error 136: EXTERN or COMMON dynamic arrays cannot have initial bounds
common z3 as integer = 1 ' error 135: EXTERN or COMMON variables cannot be initialized
extern e1 as long
dim e1 as integer ' error 4: Duplicated definition, e1
extern e2(1 to 10) as integer
dim e2(0 to 10) as integer ' error 37: Array boundaries do not match the original EXTERN declaration, e2
extern e3 as integer = 1 ' error 135: EXTERN or COMMON variables cannot be initialized
private dim z4 as integer
scope
	private dim z5 as integer ' error 96: Illegal inside a compound statement or scoped block
	dim shared z6 as integer ' error 96: Illegal inside a compound statement or scoped block
end scope
sub procedure()
	dim shared z7 as integer ' error 61: Illegal inside functions
	static z8 as string = "x" ' error 87: Var-len strings cannot be initialized
	static z9 as integer = one() ' error 11: Expected constant
	common y1 as integer ' error 61: Illegal inside functions
end sub
type P
	as integer x, y
end type
dim p1 as P = (1, 2, 3) ' error 67: Too many expressions
dim p2 as P = 5 ' error 24: Invalid data types
dim p3 as P = ("x") ' error 24: Invalid data types
type O
	x as integer
	declare constructor(n as integer)
end type
dim o1 as O ' error 183: TYPE or CLASS has no default constructor
dim o2(1 to 2) as O = {O(1)} ' error 183: TYPE or CLASS has no default constructor
dim o3 as O = "x" ' error 24: Invalid data types
var v1 ' error 10: Expected '='
var v2 = ' error 237: Expected initializer
var v3(3) = 1 ' error 20: Type mismatch
var v4$ = "x" ' warning 44(1): Suffix ignored,
var v5 = wstr("x") ' error 24: Invalid data types
var byref v6 = 5 ' error 24: Invalid data types
dim k1 as const integer = 5
var k2 = k1, byref k3 = k1
k2 = 6 ' error 119: Cannot modify a constant
k3 = 6 ' error 119: Cannot modify a constant
static notshared as long
dim shared everywhere as long
data @everywhere, @notshared ' error 272: Local symbols can't be referenced
type ulong as ulongint ' error 14: Expected identifier, found 'ulong' (ulong is a keyword)
type nested
    union
        a as long
        union ' error 17: Syntax error
            b as long
        end union
    end union
end type
