' Namespaces: nested, reopened, aliased by USING; procedures defined inside and outside.
namespace geo
	declare function area(r as double) as double
	declare sub hello()
	dim shared scale as integer = 2
	const pi = 3
	enum unit
		METRE = 100, MILE
	end enum
	type pt
		as integer x, y
		declare function sum() as integer
	end type
	namespace deep
		declare function furlongs() as integer
		function level() as integer
			return scale * 10
		end function
	end namespace
	sub hello()
		print "geo"; deep.level()
	end sub
end namespace
function geo.area(r as double) as double
	return pi * r * r * scale
end function
function geo.pt.sum() as integer
	return x + y + scale + MILE
end function
function geo.deep.furlongs() as integer
	return MILE * 8
end function
namespace geo.deep
	function more() as integer
		return level() + pi
	end function
end namespace
sub hello()
	print "global"
end sub
hello()
geo.hello()
print geo.area(2); geo.deep.more(); geo.deep.furlongs()
dim p as geo.pt = (1, 2)
print p.sum()
scope
	using geo.deep
	print level()
end scope
namespace other
	sub hello()
		print "other"
		.hello()
		geo.hello()
	end sub
end namespace
other.hello()
using geo
print area(1); pi
#if defined(geo.deep.level) and not defined(geo.none.level) and not defined(none.at.all)
	print "defined"
#endif
