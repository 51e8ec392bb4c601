' zqc: -maxerr inf
' A block that may not stand here is skipped as a whole; what follows is read again.
namespace N
	dim x as integer
	for i as integer = 1 to 3 ' error 122: Illegal inside a NAMESPACE block
		nonsense here
		for j as integer = 1 to 3
		next
	next
	while 1 ' error 122: Illegal inside a NAMESPACE block
		nonsense here
	wend
	do ' error 122: Illegal inside a NAMESPACE block
		nonsense here
		if 1 then exit do
	loop
	if 1 then ' error 122: Illegal inside a NAMESPACE block
		nonsense here
		if 1 then print
		if 1 then
		end if
	end if
	if 1 then nonsense = 5 ' error 122: Illegal inside a NAMESPACE block
	asm nop ' error 122: Illegal inside a NAMESPACE block
	asm ' error 122: Illegal inside a NAMESPACE block
		nop nonsense
	end asm
	x = 5 ' error 122: Illegal inside a NAMESPACE block
	end 5 ' error 122: Illegal inside a NAMESPACE block
end namespace
select case 1
	type T ' error 62: Statement in between SELECT and first CASE
		nonsense here
	end type
case 1
	declare sub s() ' error 62: Statement in between SELECT and first CASE
	print undeclared ' error 42: Variable not declared, undeclared
end select
