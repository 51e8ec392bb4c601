' A fixed-length string passed by reference changes its own element, even when the call moves the index.
dim shared i as integer
dim shared calls as integer
dim fs(0 to 1) as string * 4

sub foo(byref s as string)
	s = "x" + s
	i = 1
end sub
function following() as integer
	calls += 1
	return calls
end function

fs(0) = "ab" : fs(1) = "cd"
i = 0
foo fs(i)
print "["; rtrim(fs(0)); "]["; rtrim(fs(1)); "]"
foo fs(following())
print "["; rtrim(fs(0)); "]["; rtrim(fs(1)); "]"; calls

' Only what the procedure has changed comes back: bytes behind a zero stay, and so does what it stores there itself.
type Record
	key as string * 8
	declare sub look(byref s as string)
end type
dim shared r as Record, h as string * 8
sub show(bytes as ubyte ptr)
	for i as integer = 0 to 7 : print bytes[i]; : next : print
end sub
sub measure(byref s as const string)
	calls += len(s)
end sub
sub store(byref s as string)
	r.key = "new" : calls += len(s)
end sub
sub second(byref s as string, byref t as string)
	t += "x"
end sub
sub Record.look(byref s as string)
	key = "own"
end sub
operator +(byref l as Record, byref s as string) as integer
	return len(s)
end operator

h = mkl(7) + mkl(9)
measure h : show @h[0]
print r + h; : show @h[0]
second h, "" : show @h[0]
second h, h : show @h[0]
r.key = mkl(7) + mkl(9) : store r.key : show @r.key[0]
r.key = mkl(7) + mkl(9) : r.look r.key : show @r.key[0]
dim as sub(byref as string) p = @store
h = mkl(7) + mkl(9) : p(h) : show @h[0]
