' A type that was refused has no fields, and is used all the same.
type Nothing
end type ' error 256: An ENUM, TYPE or UNION cannot be empty
sub work(n as Nothing)
end sub
dim n as Nothing
threadwait threadcall work(n) ' error 288: Unsupported function
type Bare
	declare constructor()
	declare destructor()
end type ' error 256: An ENUM, TYPE or UNION cannot be empty
type Holder
	as Bare b(1)
end type
