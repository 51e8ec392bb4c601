' Each operation gives the same with constants and with variables.
dim as integer a = 7, b = -2, m = -7, two = 2, eight = 8, five = 5
dim as single big = 1e30
dim as double d = -1.0, half = 2.5
dim as ulongint huge = 18446744073709551615ull
dim as long l = 7, l2 = -2
dim as ubyte ub = 200
dim as byte sb = -100
print 7 \ -2; a \ b
print 7 mod -2; a mod b
print -7 \ 2; m \ two
print -7 \ 8; m \ 8
print 5 - 3; 5 - two
print not (7 < -2); not (a < b)
print 1e30 ^ 2; big ^ 2; big ^ two
print cubyte(-1.0); cubyte(d); culngint(-1.0); culngint(d)
print 2.5 \ 1; half \ 1
print 1 shl 3; 1 shl (two + 1); -16 shr 2; (m * 2 - 2) shr two
print 7 / 2; a / two
print l \ l2; l mod l2; l * l2
print ub + ub; sb - ub; ub * ub
print huge \ 3; huge mod 10; huge shr 1
print 10 imp 3; eight + 2 imp 3; 10 eqv 3; 10 xor 3
print 2 ^ 10; two ^ 10
print a and not b; a or b; -a; abs(b); sgn(b)
if a > b then print "gt" else print "le"
if (a > b) = 0 then print "wrong" else print "right"
print csng(0.1) + csng(0.2) = csng(0.3); int(0.29f * 100); cint(0.35f * 10); 35 mod (0.35f * 10); cdbl(4 * atn(1f))
print csng(1e30) * csng(1e30); big * big; csng(1e-30) * csng(1e-30)
' A comparison that is folded late leaves only the shift: one by 0 sets no flags to jump on.
if (eight shr (b + two)) + (five < five) then print "true" else print "false"
if (eight shl (b + two)) or (a <> a) then print "true" else print "false"
