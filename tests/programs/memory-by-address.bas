' What is read and written through an address has the size of the type that is named, whatever lies there.
type Pair
	as short low, high
end type
dim as integer number = -1
dim as any ptr spot = cast(any ptr, -1)
poke @number, 5
poke ushort, cptr(byte ptr, @number) + 2, 7
poke @spot, 5
print hex(number, 8); " "; right(hex(cast(uinteger, spot)), 8)
print peek(@number); peek(short, @number); cptr(Pair ptr, @number)->high; *cast(byte ptr, @spot)

' A procedure's address, as that of its code
sub code() : end sub
dim as ubyte ptr first = cptr(ubyte ptr, @code)
print *first = peek(@code); *first = *cptr(ubyte ptr, @code)

' A spot read as a number, and written where one stands
type Root extends object
end type
type Derived extends Root
	as integer n
end type
dim as Derived ptr target = 0
open "memory.tmp" for output as #1
print #1, number
close #1
open "memory.tmp" for input as #1
input #1, target
close #1
kill "memory.tmp"
print cast(integer, target) = number

' A constant address and variables
dim as integer x = 3, y = 4
first = cptr(ubyte ptr, 65536) + x + y
print cint(first); cint(x + cptr(ubyte ptr, 65536) - y); cint(cptr(long ptr, 65536) + x + 1 + y)

' A size of 0 frees the memory: nobody needs the result, and no tool asks for it.
dim as any ptr block = allocate(10)
reallocate(block, 0)
