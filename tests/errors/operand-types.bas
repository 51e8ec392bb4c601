' zqc: -maxerr inf
' What operators and assignments refuse, and what they only warn about.
dim as integer x = 5, y
dim as string s
dim as wstring * 9 w
dim as integer ptr p
dim as byte ptr small
dim as ubyte b
dim as boolean t
dim as double d
dim as uinteger u = 5
dim as const integer c = 5

b = 300 ' warning 25(1): Overflow in constant conversion
b = 255
x = x \ 0 ' error 100: Division by zero
x = 5 mod 0 ' error 100: Division by zero
x = s * 2 ' error 20: Type mismatch
s = s + 2 ' error 20: Type mismatch, found ''' (& joins texts and numbers)
s = s & 2
s = s - 2 ' error 20: Type mismatch
x = x shl 64 ' warning 33(1): Shift value greater than or equal to number of bits in data type
p = x ' warning 4(2): Suspicious pointer assignment
p = small ' warning 4(2): Suspicious pointer assignment
p = 0
p = 1.5 ' error 181: Invalid assignment/conversion
x = p ' warning 5(1): Implicit conversion
d = p ' error 181: Invalid assignment/conversion
s = 5 ' error 181: Invalid assignment/conversion
x = "a" ' error 181: Invalid assignment/conversion
p = p * 2 ' error 20: Type mismatch
x = p - small ' error 20: Type mismatch
x = x - p ' error 20: Type mismatch
x -= p ' error 20: Type mismatch
x = t + 1 ' error 20: Type mismatch
x = t and x ' warning 38(1): Suspicious logic operation, mixed boolean and non-boolean operands
x = t and (x < y)
x = x = 1 andalso y = 2 andalso t
x = not (x = 1 and y = 2) and t or (x = 1 xor y = 2)
x = iif(x, x = 1, y = 2) or (x andalso y) or t
x = t and (x and y = 2) ' warning 38(1): Suspicious logic operation, mixed boolean and non-boolean operands
x = t and not x ' warning 38(1): Suspicious logic operation, mixed boolean and non-boolean operands
x = t and -(x = 1) ' warning 38(1): Suspicious logic operation, mixed boolean and non-boolean operands
if u > -1 then x = 1 ' warning 35(1): Mixing signed/unsigned operands
if u > x then x = 1
c = 6 ' error 119: Cannot modify a constant
p = @5 ' error 24: Invalid data types, for @ or VARPTR
small = strptr(ucase(s)) ' error 24: Invalid data types, for STRPTR
s = *cptr(zstring ptr, strptr((w + w))) ' error 24: Invalid data types, for STRPTR
p = iif(x, b, p) ' error 24: Invalid data types
