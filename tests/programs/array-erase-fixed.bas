' ERASE of a fixed-size array clears it in place, also through a parameter.
sub clearit(a() as integer)
  erase a
end sub
dim b(1 to 3) as integer = {7, 7, 7}
clearit b()
print b(2); ubound(b)
