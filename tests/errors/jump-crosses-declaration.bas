' Jumps past declarations and into other procedures. Each report stands where the jump is.
sub strings()
	goto L ' error 105: Branch crossing local array, var-len string or object definition, to label: L, local string: S
	dim s as string
L:
end sub
sub chosen(n as integer)
	on n goto M ' error 105: Branch crossing local array, var-len string or object definition, to label: M, local string: S
	dim s as string
M:
end sub
type closing
	n as integer
	declare destructor()
end type
destructor closing()
end destructor
sub objects()
	goto N ' error 105: Branch crossing local array, var-len string or object definition, to label: N, local object: C
	dim c as closing
N:
	goto O ' error 105: Branch crossing local array, var-len string or object definition, to label: O, local object: D
	dim d as closing = any
O:
end sub
sub numbers()
	goto after ' warning 14(2): Branch crossing local variable definition, to label: AFTER, variable: N
	dim n as integer
	dim quiet as integer = any
after:
end sub
sub inside()
	goto inner ' error 105: Branch crossing local array, var-len string or object definition, to label: INNER, local array: A
	scope
		dim a(1 to 2) as integer
inner:
	end scope
end sub
before:
sub other()
	goto before ' error 104: Branching to other functions or to module-level, to label: BEFORE
end sub
