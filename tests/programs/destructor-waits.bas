' exit: 3
' What is left for the program's end runs in one order, the last first, and may wait and print much, whoever left it:
' global objects, those of procedures, destructors of the module and C functions.
extern "C"
  declare function atexit(act as sub cdecl) as long
end extern
type Journal
  as string title
  declare constructor(title as string)
  declare destructor
end type
constructor Journal(title as string)
  this.title = title
end constructor
destructor Journal
  for i as integer = 1 to 9 : print i; : next
  sleep 20
  print " "; title; " closed"
end destructor

dim shared as Journal book = Journal("book")
dim shared as integer pages
sub write_diary
  static as Journal diary = Journal("diary")
end sub
sub count_page cdecl
  sleep 1
  pages += 1
end sub
sub show_pages cdecl
  print pages; " pages"
end sub
sub tidy destructor
  sleep 1
  print "tidy"
end sub

sub leave
  sleep 1
  end 3
end sub

atexit(@count_page)
write_diary
atexit(@show_pages)
for i as integer = 1 to 40 : atexit(@count_page) : next
leave
