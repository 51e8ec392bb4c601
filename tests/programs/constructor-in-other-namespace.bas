' A constructor, unlike other methods, may stand in another namespace than its type.
dim shared as integer count = 40
namespace shapes
	type Square
		as integer side
		declare constructor()
	end type
	namespace inner
		constructor Square()
			count += 1
			side = count
		end constructor
	end namespace
end namespace
dim s as shapes.Square
print s.side
