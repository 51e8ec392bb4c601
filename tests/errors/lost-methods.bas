' A method whose declaration has an error is no news where it is defined.
type Counter
	declare constructor(other as Countre) ' error 59: Illegal specification, at parameter 1 (other)
	declare virutal destructor() ' error 17: Syntax error, found 'virutal'
	declare operator fro() ' error 157: Expected operator, found 'fro'
	declare function place() byerf as integer ' error 42: Variable not declared, byerf
	declare function half() integer ' error 147: Default types or suffixes are only valid in -lang
	declare function least( as integer ' error 7: Expected ')'
	integer count ' error 17: Syntax error, found 'count'
end type
function Counter.half() as integer
	return count \ 2
end function
function Counter.least() as integer
	return 0
end function
constructor Counter(other as Counter)
	count = other.count
end constructor
destructor Counter()
end destructor
operator Counter.for()
	print start ' error 42: Variable not declared, start
end operator
function Counter.place() byref as integer
	retrun count ' error 42: Variable not declared, retrun
end function
