' A function that ends without a RETURN gives its type's default value, constructed and destroyed once.
type Person
	nm as string
	age as integer
	marks(any) as integer
end type
type Door
	id as integer = 7
	declare constructor()
	declare constructor(byref other as const Door)
	declare destructor()
	declare operator cast() as Person
	declare property owner() as Person
end type
dim shared as integer made, ended
constructor Door() : made += 1 : end constructor
constructor Door(byref other as const Door) : id = other.id + 1 : made += 1 : end constructor
destructor Door() : ended += 1 : end destructor
operator Door.cast() as Person
	if id < 0 then return Person()
end operator
property Door.owner() as Person
	if id < 0 then return Person()
end property
type Ticket  ' has no default constructor
	number as integer
	text as string
	declare constructor(n as integer)
end type
constructor Ticket(n as integer) : number = n : text = "no." & n : end constructor

dim shared people(1 to 2) as Person
people(1).nm = "ann" : people(1).age = 30
people(2).nm = "bob" : people(2).age = 40

function find(n as string) as Person
	for i as integer = 1 to 2
		if people(i).nm = n then return people(i)
	next
end function
function opened(n as integer) as Door
	dim as string note = "door " & n
	select case n
	case 1
		dim as Door d
		return d
	case 2 : return Door()
	end select
end function
function sold(n as integer) as Ticket
	if n then return Ticket(n)
end function
function wanted(n as integer) as Door  ' nobody comes to its end
	if n then
		return Door()
	else
		scope
			dim as string note = "none"
			return Door()
		end scope
	end if
end function

sub dirty()  ' what the stack holds
	dim as integer memory(0 to 499)
	for i as integer = 0 to 499 : memory(i) = -i - 1 : next
end sub
sub show(p as Person)
	print "<"; p.nm; ">"; p.age; ubound(p.marks)
end sub
sub doors()
	dirty : dim as Door a = opened(0), b = opened(1), c = opened(2), d = wanted(0)
	dirty : print a.id; b.id; c.id; d.id
	dirty : c = opened(0) : print c.id
	dirty : show a
	dirty : show a.owner
end sub

dirty : show find("bob")
dirty : show find("eve")
dim as Person p = find("ann")
dirty : p = find("eve") : show p
doors
print made = ended
dirty : print sold(0).number; "<"; sold(0).text; ">"
dirty : print sold(5).number; " "; sold(5).text
