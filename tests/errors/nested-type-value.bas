' The arguments of overloaded procedures say no type, whatever the call itself is an argument of.
type Spot
	as integer x, y
	declare constructor(x as integer, y as integer)
end type
type Mark
	as integer n
	declare constructor()
	declare constructor(s as Spot, n as integer)
end type
declare sub show(m as Mark)
show Mark(type(1, 2), 3) ' error 71: Incomplete type
show Mark(type<Spot>(1, 2), 3)
