' Static members, nested types, constants and enums of a type.
type Counter
	declare constructor()
	declare constructor(byref c as const Counter)
	declare destructor()
	declare static function made() as integer
	declare static sub reset_()
	declare const function id() as integer
	const limit = 10
	enum state
		idle, busy
	end enum
	type Inner
		n as integer
		declare function twice() as integer
	end type
	in as Inner
	now_ as state
private:
	as integer _id
	static count as integer
end type
dim Counter.count as integer = 100
constructor Counter()
	count += 1 : _id = count : now_ = busy
end constructor
constructor Counter(byref c as const Counter)
	count += 10 : _id = c._id
end constructor
destructor Counter()
	print "~"; _id
end destructor
function Counter.made() as integer
	return count
end function
sub Counter.reset_()
	count = 0
end sub
function Counter.id() as integer
	return _id
end function
function Counter.Inner.twice() as integer
	return n * 2
end function

scope
	dim a as Counter, b as Counter = a
	print a.id(); b.id(); Counter.made()
	a.in.n = 4
	print sizeof(Counter.limit) = sizeof(integer); sizeof(Counter.now_) = sizeof(integer)
	print a.in.twice(); a.now_; Counter.limit; Counter.idle; Counter.state.busy
	dim i as Counter.Inner = (8)
	print i.twice()
	Counter.reset_()
	dim c(1 to 2) as Counter
	print c(1).id(); c(2).id(); Counter.made()
end scope
print "end"
