' Expressions that need more registers than a 32-bit processor has, one behind the other.
dim shared as longint a(0 to 7)
for n as longint = 0 to 7
    a(n) = (n + 1) * 4294967299 + n
next
dim as longint x = 123456789012, y = -3
dim as long i = 2, j = 5, k = 7
print ((a(i) or x) * (a(i) or y)) and (a(i) - (a(j) and y))
print ((a(i) xor x) - x * a(j)) or (a(k) - (a(i) xor y))
print ((a(i) - a(j)) xor (a(k) + y)) xor (a(i) - x * a(j))
print ((a(k) + x) * (a(j) + y)) or (a(j) - (a(i) and x))

' What a call destroys survives it, in both halves.
function twice(byval value as longint) as longint
    return value * 2
end function
print (a(i) + y) * twice(a(j)) - twice(twice(x) - a(k)) * (x xor twice(y))
dim as double d = 1.5
print using "##.######"; d * 2 - twice(3) * (d + twice(4)) / (d - twice(5))

' A condition inside an expression: either side may need all registers again.
print (a(i) + x) - iif(a(j) > x, a(k) * twice(y), (a(i) - y) * (x - a(j))) * (a(k) or y)
