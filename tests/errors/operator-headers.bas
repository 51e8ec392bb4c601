' zqc: -maxerr inf
' The shapes that operators and properties must have.
type T extends object
	x as integer
	declare operator let(byval v as T) ' error 271: Cloning operators (LET, Copy constructors) can't take a byval arg of the parent's type
	declare operator let(byval v as T, n as integer = 0) ' error 271: Cloning operators (LET, Copy constructors) can't take a byval arg of the parent's type
	declare operator -(v as T) as T ' error 153: Operator cannot be a member function (TODO)
	declare operator cast() as T ' error 140: Parameter and result can't be of the same type
	declare operator cast() as T ptr ' error 140: Parameter and result can't be of the same type
	declare operator cast() as string
	declare operator next(cond as T) as integer
	declare operator next(cond as T) as long ' error 141: Invalid result type for this operator
	declare operator for()
	declare operator for(stp as integer) ' error 142: Invalid parameter type, it must be the same as the parent TYPE/CLASS, at parameter 1 of T.operator.for(as integer)
	declare operator step(stp as T, more as T) ' error 1: Argument count mismatch
	declare operator [](i as integer) as integer
	declare operator [](i as string) ' error 68: Expected explicit result type
	declare operator @() as T ptr
	declare operator @() as integer ' error 141: Invalid result type for this operator
	declare operator +=(v as integer)
	declare operator +=()  ' error 1: Argument count mismatch
	declare operator new(size as uinteger) as any ptr
	declare const operator new[](size as uinteger) as any ptr ' error 234: This operator is implicitly STATIC and cannot be CONST
	declare virtual operator delete(p as any ptr) ' error 233: This operator is implicitly STATIC and cannot be VIRTUAL or ABSTRACT
	declare operator delete[](p as integer) ' error 236: Parameter must be a pointer, at parameter 1 of T.operator.delete[](as integer)
	declare operator new(size as string) as any ptr ' error 235: Parameter must be an integer, at parameter 1 of T.operator.new(as string) as any ptr
	declare static operator *=(v as integer) ' error 232: This operator cannot be STATIC
	declare constructor(byval v as T) ' error 271: Cloning operators (LET, Copy constructors) can't take a byval arg of the parent's type
	declare constructor(byval v as T, n as integer = 0) ' error 271: Cloning operators (LET, Copy constructors) can't take a byval arg of the parent's type
	declare destructor(n as integer) ' error 159: A destructor should not have any parameters
	declare property p() as integer
	declare property p(v as integer)
	declare property p(i as integer, v as integer)
	declare property q(i as integer, j as integer) as integer ' error 190: PROPERTY GET should have no parameter, or just one if indexed
	declare property q() ' error 191: PROPERTY SET should have one parameter, or just two if indexed
	declare property q(i as integer = 0) as integer ' error 145: Parameter cannot be optional, at parameter 1 of q()
	declare property r() byref ' error 68: Expected explicit result type
	declare property andalso() as integer ' error 4: Duplicated definition
end type
enum E
	one
end enum
type P as T ptr

operator -(v as T) as T
	return v
end operator
operator -(a as T, b as T) as T
	return a
end operator
operator +(a as integer, b as integer) as integer ' error 137: At least one parameter must be a user-defined type, at parameter 2 (b) of operator.+(as integer, as integer) as integer
	return 0
end operator
operator +(a as E, b as integer) as integer
	return 0
end operator
operator *(a as T, b as T) ' error 68: Expected explicit result type
	return 0
end operator
operator ->(a as T) as integer ' error 141: Invalid result type for this operator
	return 0
end operator
operator +=(a as T) as integer ' error 152: Operator must be a member function
	return 0
end operator
operator andalso(a as T, b as T) as integer ' error 157: Expected operator
	return 0
end operator
operator abs(a as T, b as T) as integer ' error 1: Argument count mismatch
	return 0
end operator
operator \(a as T, b as T = 0) as integer ' error 24: Invalid data types
	return 0
end operator
operator not(a as P) as integer ' error 137: At least one parameter must be a user-defined type, at parameter 1 (a) of operator.not(as T ptr) as integer
	return 0
end operator
