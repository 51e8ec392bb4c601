' zqc: -e
' ON LOCAL ERROR ends with its procedure: the outer handler is back.
sub f(byref s as string)
  on local error goto h
  open "no-such-file" for input as #1
  exit sub
h:
  print "f"; err
end sub
dim t as string
on error goto m
f t
f t
open "no-such-file" for input as #1
end 1
m:
print "main"; err; erl
end 0
