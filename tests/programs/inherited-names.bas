' Names that reach a type through what it imports: its enums, its bases and their enums.
enum planet
	venus = 1
	mars
end enum

type body extends object
	enum colour
		red = 10
		blue
	end enum
	const legs = 4
	declare function paint() as integer
	weight as integer
end type

type cat extends body
	enum mood
		calm = 20
		wild
	end enum
	type paw
		claws as integer = legs + wild
		declare function total() as integer
	end type
	front as paw
	enum size
		small = legs
		large = blue
	end enum
	declare function tell() as integer
	declare static function twice( byval of as colour = blue ) as integer
end type

function body.paint() as integer
	return red + mars
end function

function cat.paw.total() as integer
	return claws + mars
end function

function cat.tell() as integer
	weight = legs
	return weight + blue + calm + large + venus
end function

function cat.twice( byval of as colour ) as integer
	return of * 2
end function

dim as cat tom
print tom.paint(); tom.tell(); tom.front.total(); tom.twice(); cat.twice( cat.red )
print cat.wild; cat.small; body.red
