' zqc: -lang qb
' Bytes are computed as bytes in this dialect.
dim a as __byte, b as __byte, c as __ubyte
a = -100: b = 7: c = 200
print a * b; a \ b; a mod b; c \ b; c * b; abs(a); sgn(a)
PRINT __LOWORD(&H12345678); __HIBYTE(&H12345678); __LOBYTE(&H12345678) ' masks are wider than bytes
dim d as __longint, e as __ulongint
d = -5000000000: e = 5000000000
print str$(b); str$(c); str$(d); str$(e); str$(a)   ' a blank in place of a plus
