' A type without its own NEW and DELETE has its base's: either pointer frees what the other one allocated.
type Block extends object
	x as integer
	declare virtual destructor()
	declare operator new(size as uinteger) as any ptr
	declare operator delete(p as any ptr)
	declare operator new[](size as uinteger) as any ptr
	declare operator delete[](p as any ptr)
end type
dim shared pool(1023) as ubyte, used as integer
function take(size as uinteger) as any ptr
	function = @pool(used)
	used += 256
end function
sub free(text as string, p as any ptr)
	print text; cast(ubyte ptr, p) - @pool(0)
end sub
destructor Block() : print "~Block "; : end destructor
operator Block.new(size as uinteger) as any ptr : return take(size) : end operator
operator Block.delete(p as any ptr) : free("delete", p) : end operator
operator Block.new[](size as uinteger) as any ptr : return take(size) : end operator
operator Block.delete[](p as any ptr) : free("delete[]", p) : end operator
type Wide extends Block
	y as integer
	declare virtual destructor()
end type
destructor Wide() : print "~Wide "; : end destructor
type Wider extends Wide
	declare operator delete(p as any ptr)
	z as integer
end type
operator Wider.delete(p as any ptr) : free("own", p) : end operator

dim a as Block ptr = new Wide, b as Wider ptr = new Wider, c as Wider ptr = new Wider[2]
delete a : delete b : delete[] c
