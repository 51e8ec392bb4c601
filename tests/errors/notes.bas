' zqc: -maxerr inf
' What an error says in parentheses: the reason, where the message names only the place.
type List
	declare property size() as long
	declare sub grow(size as long, capacity as long)
	declare sub shrink(n as long)
	declare sub shrink(n as double, all as boolean)
	declare sub move(a as long, b as long, c as long, d as long, e as long, f as string, g as long, h as long, i as long)
	declare property first() as long
	const capacity = 8
	n as long
end type
property List.size() as long
	return n
end property
sub List.grow(size as long, capacity as long) ' error 4: Duplicated definition, at parameter 1 (size) of GROW() (size is a property of LIST)
	dim more as long = size * 2 + capacity
	for i as long = size to capacity
		n += size
	next
	if size > n then n = size
end sub
sub List.shrink(n as string, all as boolean) ' error 158: Declaration outside the original namespace or class, found ''' (declared: sub LIST.SHRINK(as double, as boolean), and others)
end sub
sub List.move(a as long, b as long, c as long, d as long, e as long, f as long, g as long, h as long, i as long) ' error 158: Declaration outside the original namespace or class, found ''' (declared with parameter 6 as string)
end sub
property List.first() as double ' error 40: Return type here does not match DECLARE prototype, before ''' (declared: property LIST.FIRST() as long)
	return n
end property
constructor List() ' error 158: Declaration outside the original namespace or class, found ''' (LIST declares no constructor)
end constructor
sub count(List as long) ' error 4: Duplicated definition, at parameter 1 (List) of COUNT() (List is a type)
	dim count as long = List ' error 4: Duplicated definition, count (count is a sub)
end sub

dim done as bool ' error 14: Expected identifier, found 'bool' (bool is no type here, boolean is one)
sub finish(done as Flag) ' error 59: Illegal specification, at parameter 1 (done) of finish() (Flag is no type here)
end sub
print cast(Mark, 5) ' error 17: Syntax error, found 'Mark' (Mark is no type here)
function factorial(n as long) as long
	factorial = 1
	for i as long = 2 to n
		factorial = factorial * i ' error 1: Argument count mismatch, found '*' (FACTORIAL calls itself here, its result cannot be read)
	next
end function

type Disc
	declare constructor(radius as double)
	radius as double
end type
constructor Disc(radius as double)
	dim unit as Disc = Disc ' error 1: Argument count mismatch, found ''' (declared: constructor DISC(as double))
	this.radius = radius
end constructor

dim shared title as string = "Tables" ' error 87: Var-len strings cannot be initialized, before ''' (a line of its own can assign it)
dim shared labels(1 to 2) as string = {"Name", "Age"} ' error 87: Var-len strings cannot be initialized, before ''' (lines of their own can assign its elements)
sub tell()
	static last as string = "none" ' error 87: Var-len strings cannot be initialized
end sub
print area(2, 3) ' error 42: Variable not declared, area (it stands below: move it up, or DECLARE it above)
print __ZQ_EVAL__(depth = 1) ' error 42: Variable not declared, depth
height = 1 ' error 42: Variable not declared, height
volume += 1 ' error 42: Variable not declared, volume
for surface = 1 to 3 ' error 42: Variable not declared, surface
next
function volume() as long
	return 0
end function
function surface() as long
	return 0
end function
function area(a as long, b as long) as long
	return a * b
end function
data red, 5 ' error 42: Variable not declared, red (a text in DATA stands in quotes)
data 5 + ' error 9: Expected expression
dim found as boolean, hits as long, address as long = 4
hits = hits + found ' error 20: Type mismatch, found ''' (iif(..., 1, 0) makes a number of a BOOLEAN)
hits += found ' error 20: Type mismatch, before ''' (iif(..., 1, 0) makes a number of a BOOLEAN)
hits += cint(found)
dim place as any ptr = cast(any ptr, address) ' error 28: Expected pointer, before ')' (cint(...) has a pointer's size)
place = cast(any ptr, cint(address))

type Entry
	key as string
	value as long
end type
type Span
	declare constructor(n as long = -1)
	n as long
end type
constructor Span(n as long = -1)
	this.n = n
end constructor
type Point2
	as long x, y
end type
type Pages
	groups(any) as Span
end type ' error 173: REDIM on UDT with non-parameterless default constructor, found 'end' (field GROUPS as SPAN)
dim e as Entry = ("a", 1) ' error 7: Expected ')', found ',' (ENTRY has a constructor for its field KEY, and none that takes this)
dim f as Entry = Entry("a", 1) ' error 1: Argument count mismatch, found '1' (ENTRY has a constructor for its field KEY, and none that takes this)
dim s as Span = (1, 2) ' error 7: Expected ')', found ',' (SPAN(...) calls its constructor)
dim p as Point2 = (1, 2)
p = (3, 4) ' error 7: Expected ')', found ',' (type(...) makes a value of POINT2)

' What follows from one mistake has no report of its own.
namespace Shapes
	const corners = 4
end namespace
dim shapes(3) as long ' error 120: Expected period ('.'), found '(' (SHAPES is a namespace)
shapes(0) = 5
print shapes(0) + 1
function lastof(word as string) as long
	dim pos as long ' error 4: Duplicated definition, pos (pos is a keyword)
	pos = instr(word, "a")
	if word = unknown return pos ' error 42: Variable not declared, unknown
	return 0
end function
type Window2
	private title as string ' error 203: Expected ':', found 'title'
	width2 as long
end type
dim w as Window2
w.width2 = lastof("a")
dim total = 0 ' error 147: Default types or suffixes are only valid in -lang deprecated or zqlite or qb, found '=' (VAR x = ... takes the value's type)
dim parts(2) = {1, 2, 3} ' error 147: Default types or suffixes are only valid in -lang deprecated or zqlite or qb, found '=' (its type is missing: AS ...)
static turns = 0 ' error 147: Default types or suffixes are only valid in -lang deprecated or zqlite or qb, found '=' (its type is missing: AS ...)
sub add(amount) ' error 147: Default types or suffixes are only valid in -lang deprecated or zqlite or qb, found ')' (its type is missing: AS ...)
end sub
dim o as Point2 ptr = new Point2
o.x = 5 ' error 265: Symbol not a CLASS, ENUM, TYPE or UNION type, before '.' (it is a pointer, which takes ->)

' The procedure that a pointer leads to has no name.
dim finished as sub(code as long, text as string)
finished(1) ' error 1: Argument count mismatch, found ')' (declared: sub(as long, as string))
namespace Jobs
	dim done as sub(state as Status) ' error 59: Illegal specification, at parameter 1 (state) (Status is no type here)
	function height() as long
		return 0
	end function
end namespace

sub paintover(radius as double)
end sub
sub paintover(text as string) ' error 4: Duplicated definition, before ''' (OVERLOAD behind the first one's name allows both)
end sub
print “red” ' error 3: Expected End-of-Line, found '“'

sub turn(byref at as Point2)
end sub
sub turnback(at as const Point2)
	turn at ' error 181: Invalid assignment/conversion, at parameter 1 (at) of TURN() (this is CONST, and the parameter is not)
end sub
type Row
	declare sub fill()
	cells(any) as long
end type
dim rows(3) as Row
redim rows(1).cells(5) ' error 3: Expected End-of-Line, found '.' (REDIM (a(i).b)(...) takes a field of an element)
redim (rows(1).cells)(5)

sub Row.fill()
	cells[0] = 5 ' error 73: Array access, index expected, before '[' (an array takes a(i), not a[i])
	cells(0) = hits ' error 42: Variable not declared, hits (the main program's is not SHARED)
end sub

sub stepto(n as long)
end sub
sub eachstep(what as sub(n as long), last as sub())
end sub
eachstep(stepto, @tell) ' error 1: Argument count mismatch, found ',' (STEPTO is called here, @STEPTO points to it)
eachstep(@stepto, tell) ' error 17: Syntax error, found ')' (TELL is called here, @TELL points to it)
function best(n as long) as long
	return n
end function
dim as function(n as long) as long ways(3), way = ways(best) ' error 1: Argument count mismatch, found ')' (declared: function BEST(as long) as long)

type Vector
	as double x, y
end type
operator *(v as Vector, n as double) as Vector
	return type(v.x * n, v.y * n)
end operator
dim as Vector v = (1, 2)
dim twice as Vector = (v) * 2 ' error 3: Expected End-of-Line, found '*' (VAR x = ... takes the whole value)
var whole = (v) * 2

' A text where a number is wanted, and the reverse
dim age as string = "18", years as long, price as double, marks(3) as long
dim count3 as long = age ' error 24: Invalid data types, before ''' (val(...) makes a number of a text)
dim shared count4 as long = "3" ' error 24: Invalid data types, before '''
dim label as string = years ' error 24: Invalid data types, before ''' (str(...) makes a text of a number)
years = "5" ' error 181: Invalid assignment/conversion, before ''' (val(...) makes a number of a text)
price += age ' error 20: Type mismatch, before ''' (val(...) makes a number of a text)
years = years + age ' error 20: Type mismatch, found ''' (val(...) makes a number of a text)
age = years ' error 181: Invalid assignment/conversion, before ''' (str(...) makes a text of a number)
age += 5 ' error 20: Type mismatch, before ''' (str(...) makes a text of a number)
age -= 5 ' error 20: Type mismatch, before '''
age = age[0] ' error 181: Invalid assignment/conversion, before '''
found = age ' error 181: Invalid assignment/conversion, before '''
if age > 18 then print years ' error 20: Type mismatch, found 'then' (val(...) makes a number of a text)
if age[0] = "1" then print years ' error 20: Type mismatch, found 'then'
if age then print years ' error 24: Invalid data types, found 'then' (a text is no condition, len(...) is one)
if age != "18" then print years ' error 24: Invalid data types, found '!' (<> means not equal)
age = input("Age? ") ' error 58: Type mismatch, found ')' (INPUT "...", x asks for x)
if age = "18" or "19" then print years ' error 20: Type mismatch, found 'then' (a text is neither a condition nor a number)
print age * 2, -age ' error 20: Type mismatch, found ',' (val(...) makes a number of a text)
print "-" * 20 ' error 20: Type mismatch, found '''
print sqr(age) ' error 24: Invalid data types, found ''' (val(...) makes a number of a text)
print ucase(years) ' error 58: Type mismatch, at parameter 1 (str(...) makes a text of a number)
for i as long = 1 to age ' error 198: Missing overloaded operator: let (val(...) makes a number of a text)
next
select case years
case "a" ' error 24: Invalid data types, before ''' (val(...) makes a number of a text)
end select
select case age
case 18 to 20 ' error 24: Invalid data types, before ''' (str(...) makes a text of a number)
end select
sub greet(name2 as string, times as long)
	return times ' error 17: Syntax error, found 'times' (a FUNCTION returns a value)
end sub
sub double2(byref n as long)
end sub
greet(5, 2) ' error 58: Type mismatch, at parameter 1 (name2) of GREET() (str(...) makes a text of a number)
greet("Ann", "2") ' error 58: Type mismatch, at parameter 2 (times) of GREET() (val(...) makes a number of a text)
double2 age ' error 58: Type mismatch, at parameter 1 (n) of DOUBLE2()
function half(n as long) as long
	return "5" ' error 181: Invalid assignment/conversion, found ''' (val(...) makes a number of a text)
end function
function word2(n as long) as string
	word2 = n ' error 181: Invalid assignment/conversion, found ''' (str(...) makes a text of a number)
end function

print age.length ' error 265: Symbol not a CLASS, ENUM, TYPE or UNION type, before '.' (len(...) is a text's length)
print marks.length ' error 73: Array access, index expected, before '.' (ubound(...) - lbound(...) + 1 is an array's length)
print years.length ' error 265: Symbol not a CLASS, ENUM, TYPE or UNION type, before '.'
print("a", "b") ' error 7: Expected ')', found ',' (PRINT takes its values without brackets)
