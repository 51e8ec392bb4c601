' The same operation on neighbouring reals, which a vector instruction may do at once, and what lies behind them.

type four
	x as single
	y as single
	z as single
	w as single
end type
type three
	x as single
	y as single
	z as single
	behind as long
end type
type pair
	x as double
	y as double
	z as double
end type

dim a as four = (1, 2, 3, 4), b as four = (10, 20, 30, 40), r as four, k as single = 2
r.x = a.x + b.x * k
r.y = a.y + b.y * k
r.z = a.z + b.z * k
r.w = a.w + b.w * k
print r.x; r.y; r.z; r.w

dim as single sum4 = a.x + a.y + a.z + a.w, sum3 = b.x * k + b.y * k + b.z * k, sum2 = a.z + a.w
dim as double sum = k + k + k
print sum4; sum3; sum2; sum

dim t as three = (1, 2, 3, 1234)
t.x = a.x / b.x
t.y = a.y / b.y
t.z = a.z / b.z
print t.x; t.y; t.z; t.behind

dim u as four = a
u.x = u.x * 1.5
u.y = u.y * 1.5
print u.x; u.y; u.z; u.w

dim p as pair = (1, 2, 3), q as pair = (5, 7, 9)
q.x = p.x - q.x
q.y = p.y - q.y
q.z = p.z - q.z
sum = p.x + p.y + p.z
print q.x; q.y; q.z; sum

dim s(0 to 4) as double = { 1, 2, 3, 4, 5 }, f(0 to 4) as single
s(0) = s(0) * s(0)
s(1) = s(1) * s(1)
s(2) = s(2) * s(2)
print s(0); s(1); s(2); s(3); s(0) + s(1) + s(2) + s(3)
f(0) = s(0)
f(1) = s(1)
f(2) = s(2)
f(3) = s(3)
print f(0); f(1); f(2); f(3); f(4)

' Each one needs the one before.
r.x = 1
r.y = r.x + 1
r.z = r.y + 1
r.w = r.z + 1
print r.x; r.y; r.z; r.w

' One value twice, then its neighbour
r.x = b.y
r.y = b.y
r.z = b.z
print r.x; r.y; r.z; r.w
