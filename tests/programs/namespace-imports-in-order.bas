' A namespace's own names come before those that it imports, also for who imports the namespace; and what an
' open block has declared is there at once.
namespace Deep
	type T
		a(3) as byte
		declare static sub tell()
	end type
	sub T.tell() : print "Deep" : end sub
	namespace N
		const c = 1
	end namespace
	enum E
		v = 5
	end enum
end namespace
namespace Upper
	using Deep
	type T
		a as byte
		declare static sub tell()
	end type
	sub T.tell() : print "Upper" : end sub
	namespace N
		const c = 2
	end namespace
	enum E
		v = 6
	end enum
end namespace
namespace Client
	using Upper
end namespace

print sizeof(Client.T); Client.N.c; Client.E.v; " ";
Client.T.tell()

namespace Impl
	const early = 1
end namespace
namespace Api
	using Impl
end namespace
namespace Impl
	type Pair
		as integer a, b
	end type
	const late = 5
	sub show(byref p as Api.Pair)
		dim own as byte = 7
		print p.b; Api.late; Api.early; own
	end sub
end namespace
dim p as Api.Pair = (3, 4)
Impl.show(p)
