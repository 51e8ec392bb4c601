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

' Where an array may be named as a whole, it is still no operand and no address.
dim a(3) as integer
print sizeof(a); peek(a) ' error 73: Array access, index expected
poke a, 1 ' error 73: Array access, index expected
draw s + chr(a(1) / a) ' error 73: Array access, index expected
print sizeof(a + 1) ' error 73: Array access, index expected
