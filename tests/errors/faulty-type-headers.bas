' zqc: -maxerr inf
' What a type would have inherited is no news when its header has an error, nor is a type whose name is refused.
type Animal extends Objct ' error 14: Expected identifier, found 'Objct' (Objct is no type here)
	declare virtual sub speak()
	declare abstract function legs() as integer
end type
type Dog extends Animal
	declare constructor()
	declare sub speak() override
end type
constructor Dog()
	base()
end constructor
sub Dog.speak()
	count = inherited + 1
	base.speak()
end sub
dim as Animal ptr pet = new Dog
print *pet is Dog; cast(Dog ptr, pet)->legs()

type Next ' error 14: Expected identifier, found 'Next' (Next is a keyword)
	declare sub show()
	as integer value
end type
sub Next.show()
	print value
end sub
function doubled(n as Next) as Next
	return n
end function
dim as Next n

type List
	declare sub add(value as integer)
	as integer size
end type
sub Lits.add(value as integer) ' error 160: Expected class or UDT identifier, found 'Lits'
	size += value
end sub
function Lits.count() as integer
	return size
end function
