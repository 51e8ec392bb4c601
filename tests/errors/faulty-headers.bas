' zqc: -maxerr 20
' A header that cannot be read has one report, and its block is open all the same.
dim x as integer
for x = 1, 10 ' error 12: Expected 'TO', found ','
next
for x = 1, 10 : next ' error 12: Expected 'TO', found ','
select case x
case > 5 ' error 9: Expected expression, found '>'
    x = 1
end select
while x ! 5 ' error 3: Expected End-of-Line, found '!'
wend
if x == 5 then x = 1 ' error 9: Expected expression, found '=' (one = is enough)
if (x = 1) && (x = 2) then ' error 9: Expected expression, found '&' (ANDALSO joins conditions,
end if
if x = 1 thn ' error 31: Expected 'THEN', found 'thn'
elseif x = 2 ' error 31: Expected 'THEN'
end if
if x = 1 print x ' error 31: Expected 'THEN', found 'print'
select case x
case else
case 7 ' error 35: Expected 'END SELECT', found 'case'
end select
for each x in (1, 2) : next ' error 42: Variable not declared, each (each is i as integer = lbound(a) to ubound(a) here)
while x == 5 or y : x = 1 : wend ' error 9: Expected expression, found '=' (one = is enough)
do until x <> > 5 or y : loop ' error 9: Expected expression, found '>'
