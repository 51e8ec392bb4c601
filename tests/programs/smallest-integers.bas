' The smallest value of each signed type stays signed in comparisons and divisions, and follows the greatest one.
const LO as integer = -9223372036854775807 - 1
dim as longint n = 5
dim as longint q = -9223372036854775807 - 1
if n > q then print "greater"
print (-7) \ q
dim as long l = 5, m = -2147483647 - 1
if l > m then print "greater"
if l > -2147483648 then print "greater"
print m
dim as ulongint large = 9223372036854775813u
print large mod 9223372036854775808u
dim as long top = 2147483647
dim as longint farther = 9223372036854775807
top += 1
farther += 1
print top, farther
