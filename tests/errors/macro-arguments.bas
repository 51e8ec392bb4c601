' One report for a macro's arguments: not what its text makes of them.
#macro check(value, wanted)
	scope
		if (value) <> (wanted) then print #value; value; wanted
	end scope
#endmacro
dim as string text
check(len(text) 5) ' error 1: Argument count mismatch, expanding: CHECK
check(len"x"), 5) : print text ' error 1: Argument count mismatch, expanding: CHECK
check(len(missing), 5) ' error 42: Variable not declared, missing
check(left(text), "x") ' error 99: No matching overloaded function, LEFT()
check(len(text), 5)
