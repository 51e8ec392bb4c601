' zqc: -e
' leaks: what the procedures that an error leaves had allocated
' An error in a SUB runs the main program's handler, which sees the main program's variables.
sub f(deep as integer)
  dim as string filler = "x"
  if deep > 0 then
    f deep - 1
  else
    open "no-such-file" for input as #1
  end if
end sub
dim n as integer = 42
on error goto h
n += 1
f 3
print "not reached"
end 1
h:
print n; err <> 0
end 0
