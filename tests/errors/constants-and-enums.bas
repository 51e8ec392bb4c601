' zqc: -maxerr inf
dim variable as integer
const notconst = variable ' error 11: Expected constant, notconst
const missing ' error 10: Expected '='
const novalue = ' error 11: Expected constant, novalue
const as zstring * 8 sized = "x" ' error 24: Invalid data types
const as zstring unsized = "x" ' error 28: Expected pointer
const as string text = "x"
const as single x1 = 1, x2 = 2
const as string number = 5 ' error 20: Type mismatch, number
const as integer word = "x" ' error 24: Invalid data types, word
const as byte toobig = 300 ' warning 25(1): Overflow in constant conversion
const suffixed% = 5 ' warning 44(1): Suffix ignored,
const suffixed2$ as integer = 5 ' warning 44(1): Suffix ignored,
const draw = 1 ' error 4: Duplicated definition
const abs = 1 ' error 4: Duplicated definition
const 5 = 1 ' error 14: Expected identifier
const same = 1, same = 1, same = 2 ' error 4: Duplicated definition, same
const true = 1 ' warning 39(1): Redefinition of intrinsic
const as any ptr nowhere = 0
const as undefined u = 0 ' error 14: Expected identifier
const a = 1 b = 2 ' error 3: Expected End-of-Line
namespace N
	const print = 1
	const inner = 5
end namespace
const N.inner2 = 1 ' error 131: Declaration outside the original namespace
enum E
	first, second = 5, third
	first ' error 4: Duplicated definition, first
	half = 1.5 ' warning 5(1): Implicit conversion, half
	text = "a" ' error 11: Expected constant
	var_ = variable ' error 11: Expected constant
	empty = ' error 11: Expected constant
	print
	a1 b1 ' error 3: Expected End-of-Line
end enum
enum Empty_
end enum ' error 256: An ENUM, TYPE or UNION cannot be empty
enum Explicit_ explicit
	hidden
end enum
print hidden ' error 42: Variable not declared, hidden
print Explicit_.hidden
enum E ' error 4: Duplicated definition, E
	other
end enum
enum Line1 x ' error 17: Syntax error
	other2
end enum
extern "c"
	enum Outer
		flat
	end enum
end extern
print flat
print Outer.flat ' error 257: ENUM's declared inside EXTERN .. END EXTERN blocks don't open new scopes
enum Open_
	x9
end ' error 74: Expected 'END ENUM'
' one warning each, and none where DATA may hold an address
enum warnedenum : warnedone = 1 : end enum
dim as warnedenum warnedvalue = warnedone
dim as double warnedreal = warnedvalue ' warning 5(1): Implicit conversion
warnedreal = warnedvalue ' warning 5(1): Implicit conversion
dim as long ptr warnedplace
read warnedplace

const as string refused = 5 ' error 20: Type mismatch, refused
asm mov eax, refused
