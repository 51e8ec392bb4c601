type Pair
	as integer a, b
end type
dim as Pair p, q
q = iif(p.a, p) ' error 16: Expected ','
print undeclared ' error 42: Variable not declared
