' exit: 3
' The destructor of a global object may wait, and print much, as the program ends.
type Journal
  declare destructor
  as integer lines
end type
destructor Journal
  for i as integer = 1 to lines : print i; : next
  sleep 20
  print "closed"
end destructor
dim shared as Journal book
book.lines = 9
sub leave()
  sleep 1
  end 3
end sub
leave
