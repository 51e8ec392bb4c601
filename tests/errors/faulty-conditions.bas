' zqc: -maxerr inf
' An error in a condition leaves it open neither where the branch begins nor whether END IF follows.
type Pair
	as integer first
end type
dim as integer n, s(3)
dim as string text
dim as Pairr p ' error 14: Expected identifier, found 'Pairr' (Pairr is no type here)
if (n > 3 then print "a" ' error 7: Expected ')', found 'then'
if s(n > 3 then print "a" else print "b" ' error 7: Expected ')', found 'then'
if n.first = 3 then print "a" ' error 265: Symbol not a CLASS, ENUM, TYPE or UNION type, before '.'
if (p.first) > 3 then p.first = 3 : print "a" else print "b"
if n = 3 hten print "a" else print "b" ' error 31: Expected 'THEN', found 'hten'
if len(text = 3 then ' error 20: Type mismatch, found 'then'
	print "a"
elseif (n = 3 then ' error 7: Expected ')', found 'then'
	print "b"
end if
select case p.first
case "a" : print "a"
end select
select csae text ' error 34: Expected 'CASE', found 'csae'
case "a", "b" : print "a"
end select
if text = "a then print "b" ' warning 12(1): Missing closing quote in literal string & error 31: Expected 'THEN'
print text
