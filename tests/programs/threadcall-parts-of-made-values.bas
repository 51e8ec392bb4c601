' A part of what a statement makes for a thread outlives the statement, too, whoever uses the memory next.
type pair
  as long a, b
end type
type spot
  as long x, y
  declare constructor(x as long, y as long)
end type
constructor spot(x as long, y as long)
  this.x = x
  this.y = y
end constructor
type person
  as long age
  as string names(0 to 1)
  as zstring * 8 nick
  as pair size
  as pair ptr own
end type

dim shared as pair kept = (100, 200)
function made(n as long) as person
  dim as person p
  p.age = n
  p.names(1) = "person " & n
  p.nick = "nick" & n
  p.size = type(n, -n)
  p.own = @kept
  return p
end function

sub show(text as string, nick as zstring, byval wide as wstring ptr, byref age as long, size as pair, at as spot = spot(7, 8))
  sleep 20
  print text; " "; nick; " "; *wide; age; size.a; size.b; at.x; at.y
end sub
sub grow(byref a as long, size as pair)
  sleep 20
  a += size.a
end sub
dim shared as person first, second
first = made(1)
second = made(2)
function start(kind as integer) as any ptr
  select case kind
  case 0
    return threadcall show(made(3).names(kind + 1), made(4).nick, made(5).names(1), made(6).age, made(7).size)
  case 1
    return threadcall show(iif(kind, first, second).names(1), iif(kind, second, first).nick, iif(kind, first, second).nick, _
                           iif(kind, first, second).size.b, type(5, 6), spot(kind, 9))
  end select
  return threadcall grow(made(8).own->a, type(kind, 0))  ' no part: what a pointer there leads to
end function
sub reuse
  dim as long numbers(0 to 999)
  dim as string texts(0 to 99)
  for i as integer = 0 to 999
    numbers(i) = 77777
    texts(i \ 10) = string(i \ 20, "#")
  next
end sub

for kind as integer = 0 to 2
  dim as any ptr thread = start(kind)
  reuse
  threadwait thread
next
print kept.a
