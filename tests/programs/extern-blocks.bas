' EXTERN blocks choose names and calling conventions; what they declare links with itself.
extern "c"
	declare function strlen(s as zstring ptr) as uinteger
	declare function toupper(c as long) as long
	dim shared exported as long = 5
	sub plainc()
		print "plainc"; exported
	end sub
end extern
extern "c++"
	namespace ns
		function sum(a as long, b as long) as long
			return a + b
		end function
		type Obj
			n as long
			declare constructor(n as long)
			declare destructor()
			declare function twice() as long
		end type
		constructor Obj(n as long) : this.n = n : end constructor
		destructor Obj() : print "~Obj" : end destructor
		function Obj.twice() as long : return n * 2 : end function
	end namespace
	dim kept as byte = 7
end extern
extern "windows"
	function win(a as long) as long
		return a + 1
	end function
end extern
declare sub renamed cdecl alias "plainc" ()
declare function atoi_ cdecl alias "atoi" (s as const zstring ptr) as long
print strlen("four"); chr(toupper(asc("x")))
plainc()
renamed()
print ns.sum(2, 3); win(1); atoi_("42"); kept
scope
	dim o as ns.Obj = 21
	print o.twice()
end scope
extern later as integer
print later
dim later as integer = 3
