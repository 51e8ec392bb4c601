' zqc: -maxerr inf
' A block without an end has one report: the next end that fits, or the next procedure, closes it.
type Account
	as double balance
	declare sub deposit(amount as double)
sub Account.deposit(amount as double) ' error 19: Expected 'END TYPE' or 'END UNION', found 'sub' (the TYPE in line 3 is open)
	if amount > 0 then
		balance += amount
end sub ' error 32: Expected 'END IF'

function total(first as integer, last as integer) as integer
	dim as integer sum
	while sum < last
		for i as integer = first to last
			if i mod 2 then
				sum += i
		next ' error 32: Expected 'END IF'
	wend
	return sum

sub cases(sum as integer) ' error 61: Illegal inside functions (the FUNCTION in line 11 is open)
	select case sum
	case 1
		do
			sum += 1
	case 2 ' error 29: Expected 'LOOP', found 'case' (the DO in line 24 is open)
		sum = 0
	end select
	if sum then
		scope
	else ' error 95: Expected 'END SCOPE', found 'else' (the SCOPE in line 30 is open)
		sum = 0
	end if
end sub

sub report(sum as integer)
	sub nested() ' error 61: Illegal inside functions (the SUB in line 36 is open)
		print nonsense
	end sub
	do
		if sum then
		loop ' error 32: Expected 'END IF'
		end if
	loop
end sub

if 1 then
function after(n as integer) as integer ' error 96: Illegal inside a compound statement or scoped block (the IF in line 47 is open)
	return n
end function
dim as Account a
a.deposit(total(1, 5))
cases(after(6))
print sum ' error 42: Variable not declared, sum

for i as integer = 1 to 3
	sub inside() ' error 96: Illegal inside a compound statement or scoped block (the FOR in line 56 is open)
	end sub
next

' A header begins in its first line, and it is the procedure that a declaration must not stand in.
sub split(first as integer, _
	second as integer)
	if first then
		declare sub later() ' error 61: Illegal inside functions (the SUB in line 62 is open)
	end if
end sub
type Derived extends _
	Account
	union
		as long whole
		as single part
	end type ' error 19: Expected 'END TYPE' or 'END UNION', found 'type' (the UNION in line 70 is open)
sub behind() ' error 19: Expected 'END TYPE' or 'END UNION', found 'sub' (the TYPE in line 68 is open)
end sub
