' leaks: nobody knows when the thread is done with a text that was made for it
' Texts that a statement makes for a thread outlive the statement.
sub show cdecl(byref a as string, byval b as string, byval c as zstring ptr, byval d as wstring ptr)
  print a & "," & b & "," & *c & "," & *d
end sub

dim as string own = "own"
dim as any ptr thread
for i as integer = 1 to 3
  thread = threadcall show("made" & i, own, own & i, wstr("wide") & i)
  own += "x"
  threadwait thread
next
