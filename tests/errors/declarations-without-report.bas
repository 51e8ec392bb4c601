' What a valid declaration holds hides no fault of its uses, be it the program's first one or not.
type Base_ extends object
	declare virtual function f() as integer
end type
type Derived extends Base_
	declare function f() as integer override
end type
function Base_.f() as integer
	return 1
end function
function Derived.f() as integer
	return 2
end function
function twice(n as integer) as integer
	return n * 2
end function

dim as Derived d
dim as function(n as integer) as integer p = @twice
dim as integer a = d.f() * absent ' error 42: Variable not declared, absent
print d.f() * second ' error 42: Variable not declared, second
print p(1) * third ' error 42: Variable not declared, third
dim as integer b = p(1)
print b.x ' error 265: Symbol not a CLASS, ENUM, TYPE or UNION type
a.x = 1 ' what is declared with an error has had its report
