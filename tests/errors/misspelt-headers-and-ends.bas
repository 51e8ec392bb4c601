' zqc: -maxerr inf
' A misspelt header has one report: its end has none. A misspelt end closes its block.
dim as integer n
fro i as integer = 1 to 3 ' error 42: Variable not declared, fro
	print i
netx ' error 42: Variable not declared, netx
whlie n < 5 ' error 42: Variable not declared, whlie
	n += 1
wend
next ' error 107: NEXT without FOR
sub first()
	print 1
end sbu ' error 42: Variable not declared, sbu
sub second()
	for i as integer = 1 to 3
		print i
	endfor ' error 42: Variable not declared, endfor
	if 1 then end nosuch ' error 42: Variable not declared, nosuch
endsub ' error 42: Variable not declared, endsub
function third() as integer
	return 3
endfunction ' error 42: Variable not declared, endfunction
function fourth() as integer
	return 4
endfunction
first()
second()
print third() + fourth()
type Pair
	as integer a
endtype ' error 19: Expected 'END TYPE' or 'END UNION'
dim as Pair two
print two.a
print missing ' error 42: Variable not declared, missing
tyep Person extends object ' error 42: Variable not declared, tyep
publci: ' error 42: Variable not declared, publci
	as string title
	delcare function age() as integer ' error 42: Variable not declared, delcare
	declare sub rename(byerf s as string) ' error 42: Variable not declared, byerf
	as olng number ' error 14: Expected identifier, found 'olng' (olng is no type here)
end type
sub Person.rename(byref s as string)
	selcet case s ' error 42: Variable not declared, selcet
	case "a" : title = s
	case else : number = 5
	end select
end sub
private functoin half(x as doubel) as snigle ' error 42: Variable not declared, functoin
	return x / 2
end function
#marco twice(n) ' error 17: Syntax error, found 'marco'
	(n * half(2))
#endmacro
print twice(3)
function Person.age() as integer
	return len(title)
end function
type ' error 14: Expected identifier
	as integer a
end type
dim as Person someone
print someone.age() : print absent ' error 42: Variable not declared, absent
