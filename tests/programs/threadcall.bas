' THREADCALL passes arguments of every kind to a SUB on another thread.
type pair
  a as double
  b as long
end type
sub work cdecl(byval i as byte, byref s as string, byval d as double, byval z as zstring ptr, byval p as pair, byval l as longint)
  print i; s; d; *z; p.a; p.b; l
  s = "back"
end sub
dim t as string = "text", z as zstring * 5 = "zz", p as pair = (1.5, 2)
threadwait threadcall work(-5, t, 2.5, @z, p, 1ll shl 40)
print t
