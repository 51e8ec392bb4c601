' zqc: -e
' ON LOCAL ERROR ends with its procedure: the outer handler is back.
sub f(byref s as string)
  on local error goto h
  open "no-such-file" for input as #1
  exit sub
h:
  print "f"; err
end sub
' So it does where it stands in a block, and where the procedure leaves before it.
sub g(byval n as long)
  if n = 0 then exit sub
  if n > 0 then
    on local error goto h
  end if
  if n > 0 then
    dim as integer others(0 to 3) = { 1, 2, 3, 4 }
    n += others(0)
  end if
  open "no-such-file" for input as #1
  exit sub
h:
  print "g"; err; n
end sub
dim t as string
on error goto m
f t
f t
g 1
g 0
open "no-such-file" for input as #1
end 1
m:
print "main"; err; erl
end 0
