' Loops: steps of all signs and types, exits of outer ones, conditions before and behind.
for i as integer = 1 to 10 step 4 : print i; : next : print
for i as integer = 3 to 1 : print "never" : next
for d as double = 0 to 1 step .25 : print d; : next : print
dim as integer stp = -2, n
for n = 5 to 0 step stp : print n; : next n : print n
for i as integer = 1 to 3
	for j as integer = 1 to 3
		if j = 2 then continue for
		if i = 2 then continue for, for
		if i = 3 then exit for, for
		print i * 10 + j;
	next j
next i
print
for i as integer = 1 to 2 : for j as integer = 1 to 2 : print i; j; : next j, i : print
n = 0
do while n < 3 : n += 1 : loop : print n
do until n = 0 : n -= 1 : loop : print n
do : n += 1 : loop while n < 5 : print n
do : n -= 1 : loop until n < 0 : print n
do : n += 1 : if n > 7 then exit do
loop : print n
while n > 0 : n -= 3 : if n = 2 then continue while
	print n;
wend : print
do
	select case n
	case is < 0 : n = 10 : continue do
	case 10 : exit do
	end select
loop
print n
type Iterator
	value as integer
	declare constructor(n as integer)
	declare operator for()
	declare operator step()
	declare operator next(byref last as Iterator) as integer
	declare operator for(byref stp as Iterator)
	declare operator step(byref stp as Iterator)
	declare operator next(byref last as Iterator, byref stp as Iterator) as integer
end type
constructor Iterator(n as integer) : value = n : end constructor
operator Iterator.for() : print "for"; : end operator
operator Iterator.step() : value += 1 : end operator
operator Iterator.next(byref last as Iterator) as integer : return value <= last.value : end operator
operator Iterator.for(byref stp as Iterator) : print "for step"; : end operator
operator Iterator.step(byref stp as Iterator) : value += stp.value : end operator
operator Iterator.next(byref last as Iterator, byref stp as Iterator) as integer : return value >= last.value : end operator
for it as Iterator = 1 to 3 : print it.value; : next : print
for it as Iterator = 9 to 3 step -3 : print it.value; : next : print
enum E
	one = 1, two, three
end enum
for e1 as E = one to three : print e1; : next : print
dim arr(0 to 2) as integer = {1, 2, 3}
for p as integer ptr = @arr(0) to @arr(2) : print *p; : next : print
dim last as const integer ptr = @arr(1)
for p as const integer ptr = @arr(0) to last : print *p; : next : print
