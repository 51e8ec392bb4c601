type Item
	names(1) as string
	numbers(1) as integer
end type
dim x as Item
dim s as string
s = x.names ' error 73: Array access, index expected
x.names = s ' error 73: Array access, index expected
s += x.names ' error 73: Array access, index expected
print x.numbers ' error 73: Array access, index expected
dim t as string * 9223372036854775807 ' error 17: Syntax error
