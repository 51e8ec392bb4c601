' What a statement makes for a thread outlives the statement, and its procedure.
sub show cdecl(byref a as string, byval b as string, byval c as zstring ptr, byval d as wstring ptr, byref e as const string, _
              f as zstring, byref g as const zstring)
  print a & "," & b & "," & *c & "," & *d & "," & e & "," & f & "," & g
end sub

type pair
  as long a, b
end type
type table
  as long rows(3 to 5)
end type
dim shared kept as table
function made(n as long) as pair
  return type(n, -n)
end function
sub wait_ cdecl(byref p as const pair, byref n as long, rows() as long)
  sleep 20
  print p.a; p.b; n; ubound(rows); rows(4)
end sub
function started(n as long) as any ptr
  return threadcall wait_(made(n), n * 5, kept.rows())
end function

dim as string own = "own"
dim as any ptr thread
for i as integer = 1 to 3
  thread = threadcall show(iif(i > 0, "made" & i, own), own, own & i, iif(i > 0, wstr("wide") & i, wstr("")), "const" & i, _
                           own & "z" & i, own & "c" & i)
  own += "x"
  threadwait thread
next
kept.rows(4) = 6
thread = started(7)
made(8)
threadwait thread

sub count cdecl(byref n as long)
  n += 1
end sub
dim as long first, second
threadwait threadcall count(*iif(first = 0, @first, @second))
print first; second

' An object is destroyed by the statement that made it.
type spot
  as long x
  declare constructor(x as long)
  declare destructor()
end type
constructor spot(x as long)
  this.x = x
end constructor
destructor spot()
  print "destroyed"
end destructor
sub look(p as spot ptr)
  print p->x
end sub
threadwait threadcall look(@spot(3))

' What WITH keeps is no part of what the statement made.
with type<pair>(4, 5)
  threadwait threadcall count(.a)
  print .a
end with
