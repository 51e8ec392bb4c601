' zqc: -maxerr inf
' What the header and the body of a TYPE refuse.
type Empty
end type ' error 256: An ENUM, TYPE or UNION cannot be empty
type Inverted
	x as integer
	union
		a as integer
		union ' error 17: Syntax error
			b as integer
		end type
	end union
end type
union Visible
private: ' error 17: Syntax error
	x as integer
end union
type NoColon
private ' error 203: Expected ':'
	x as integer
end type
type BadBase extends integer ' error 293: Not extending a TYPE/UNION (a TYPE/UNION can only extend other TYPEs/UNIONs)
	x as integer
end type
union Alias_ as integer ' error 17: Syntax error
type Late
	union
		sin as double
	end union
	abs as integer
	declare sub s()
end type ' error 238: Fields cannot be named as keywords in TYPE's that contain member functions or in CLASS'es, ABS
type Early
	declare sub s()
	abs as integer ' error 238: Fields cannot be named as keywords in TYPE's that contain member functions or in CLASS'es
end type
type Fine
	len as integer
	declare sub s()
end type
type Fine ' error 4: Duplicated definition, Fine
	x as integer
end type
type abs ' error 14: Expected identifier
	x as integer
end type
type Inner1
	x as integer
	union
		declare sub s() ' error 154: Method declared in anonymous UDT
		const c = 1 ' error 155: Constant declared in anonymous UDT
		static z as integer ' error 156: Static variable declared in anonymous UDT
		a as integer
	end union
end type
type Align field = 1.5 + "a" ' error 20: Type mismatch
	x as integer
end type
sub procedure()
	type Local_
		x as integer
		declare sub m()
	end type ' error 263: Objects with default [con|de]structors or methods are only allowed in the module level, M
	type Plain
		x as integer
	end type
end sub
type Unclosed
	x as integer
end union ' error 19: Expected 'END TYPE' or 'END UNION'
end type
