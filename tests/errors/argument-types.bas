' What a parameter refuses, and what it only warns of.
type T
	n as integer
	b : 3 as ulong
	declare sub change()
end type
sub T.change() : end sub
type D extends T
	m as integer
end type
sub ref(byref i as integer) : end sub
sub text(byref s as string) : end sub
sub address(p as integer ptr) : end sub
sub array(a() as integer) : end sub
sub udt(byref x as T) : end sub
sub derived(x as D ptr) : end sub
sub scalar(i as integer) : end sub
function bits(byref x as T) byref as integer
	return x.b ' error 318: Type mismatch in byref function result assignment
end function

dim i as integer, s as short, d1 as double, x as T, c as const T = type(1, 2)
dim as double doubles(1 to 2)
ref s ' error 58: Type mismatch, at parameter 1 (i) of REF()
ref x.b ' error 58: Type mismatch
get #1, 1, x.b ' error 58: Type mismatch
put #1, 1, x.b
clear x.b, 0, 1 ' error 58: Type mismatch
ref byval d1 ' error 58: Type mismatch
ref byval @i
ref i + 1
text i ' error 58: Type mismatch
udt i ' error 58: Type mismatch
array doubles() ' error 58: Type mismatch
address i ' warning 1(2): Passing scalar as pointer
address @d1 ' warning 3(2): Passing different pointer types
scalar @i ' warning 2(2): Passing pointer to scalar
derived @x ' error 24: Invalid data types
c.change() ' error 276: Const UDT cannot invoke non-const method
type TAG
    text as zstring * 9
end type
sub work cdecl(byval tagged as TAG) : end sub
threadwait threadcall work(type<TAG>("a")) ' error 288: Unsupported function
' A constructor that refuses the argument has changed it already.
type CAPTION
    text as string
    declare constructor(byref text as const string)
end type
constructor CAPTION(byref text as const string) : end constructor
type BUFFER
    letters as zstring * 9
    declare operator cast() as zstring ptr
end type
operator BUFFER.cast() as zstring ptr : return @letters : end operator
sub show(c as CAPTION) : end sub
dim as BUFFER ptr buffered = new BUFFER
show *buffered ' error 58: Type mismatch, at parameter 1 (text) of CAPTION.constructor(as const string)
show *buffered ' error 58: Type mismatch
