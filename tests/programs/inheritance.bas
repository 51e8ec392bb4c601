' Inheritance: constructors call each other and their bases; methods override, also through two levels.
type Animal extends object
	name as string
	declare constructor()
	declare constructor(byref n as string)
	declare virtual destructor()
	declare abstract function noise() as string
	declare virtual function describe() as string
	declare sub speak()
end type
type Dog extends Animal
	declare constructor()
	declare constructor(byref n as string, age as integer)
	declare constructor(byref n as string)
	declare destructor()
	declare virtual function noise() as string override
	declare virtual function describe() as string override
	age as integer = 3
end type
type Puppy extends Dog
	declare constructor()
	declare function noise() as string
	declare function describe() as string
end type
constructor Animal()
	print "animal?" : name = "?"
end constructor
constructor Animal(byref n as string)
	name = n : print "animal "; name
end constructor
destructor Animal()
	print "~animal "; name
end destructor
function Animal.describe() as string
	return name & " says " & noise()
end function
sub Animal.speak()
	print describe()
end sub
constructor Dog() : end constructor
constructor Dog(byref n as string, age as integer)
	base(n)
	this.age = age
end constructor
constructor Dog(byref n as string)
	constructor(n, 7)
	print "dog "; age
end constructor
destructor Dog()
	print "~dog "; name
end destructor
function Dog.noise() as string
	return "woof"
end function
function Dog.describe() as string
	return base.describe() & " at" & str(age)
end function
constructor Puppy()
	base("pup")
end constructor
function Puppy.noise() as string
	return "yip"
end function
function Puppy.describe() as string
	return base.base.describe() & "/" & base.describe()
end function

scope
	dim p as Puppy
	p.speak()
	dim a as Animal ptr = @p
	print a->noise(); " "; a->describe()
	print *a is Puppy; *a is Dog
end scope
dim d as Animal ptr = new Dog("rex")
d->speak()
print *d is Puppy; *d is Dog
delete d
dim list(0 to 1) as Animal ptr = { new Puppy, new Dog("x", 1) }
for i as integer = 0 to 1
	list(i)->speak()
	delete list(i)
next
sub meet(byref who as const Dog = "stray")
	print "meets "; who.name
end sub
meet()
function ageof(byref who as const Dog = "late") as long
	return who.age
end function
print iif(list(0) = 0, 1, ageof())
' What a function returns is asked itself, not a copy without its methods.
function found(byref n as string) as Dog
	return Dog(n)
end function
print found("max") is Puppy
