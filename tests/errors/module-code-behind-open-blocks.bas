' zqc: -maxerr inf
' Behind a block without an end the module goes on: what stands there is its own, and the block is one report.
type Spot
	as integer x
end type
sub first(v as Spot)
	print v.x

type Item ' error 125: Expected 'END SUB', found 'type' (the SUB in line 6 is open)
	declare sub show()
	as integer n
end type
sub Item.show()
	print n
end sub
function second(v as Spot) as integer
	return v.x

dim as Item v ' error 4: Duplicated definition, v (v is a parameter)
v.n = 5
v.show()
sub third()
	print 3

type Plain
	as integer a
end type
dim shared as Plain one ' error 61: Illegal inside functions
one.a = 1
for i as integer = 1 to 3
	print i

type Named ' error 13: Expected 'NEXT', found 'type' (the FOR in line 30 is open)
	declare sub show()
	as string title
end type
sub Named.show()
end sub
dim as Named n
n.title = "x"
dim as integer count = 1
if count 5 then ' error 31: Expected 'THEN'
	print 1
else
	print 2
end if
const wrong = nosuch + 1 ' error 42: Variable not declared, nosuch
n.title = wrong
dim as Spot s, t = s : print s.x + t.x; absent ' error 42: Variable not declared, absent
dim as Spot pointer_ = @s ' error 24: Invalid data types
print pointer_->x
do
	count += 1
data 1, 2 ' error 96: Illegal inside a compound statement or scoped block (the DO in line 52 is open)
data 3
read count

' A line that stands further out for once ends nothing.
sub fourth(n as integer)
	dim as integer twice = n * 2
print "debug"; twise ' error 42: Variable not declared, twise
	print twice
end sub

' Nothing is written for such a type's tables.
extern "c++"
sub fifth()
	print 5

type Animal extends object ' error 125: Expected 'END SUB', found 'type' (the SUB in line 67 is open)
	as string title
end type
end extern
