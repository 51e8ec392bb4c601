' LEN, SIZEOF, TYPEOF and BIT take what a qualified name means: functions and static members are values.
function title(n as integer) as byte
	return 0
end function

namespace app
	function title overload(n as integer) as string
		return string(n, "=")
	end function
	function title(text as string) as short
		return 5
	end function
	function strptr(n as integer) as string
		return string(n, "p")
	end function
	function mask() as ubyte
		return 128
	end function
	namespace inner
		function title() as string
			return "inner"
		end function
	end namespace
	type player
		as byte n
	end type
	type person
		as string fullname
	end type
	dim shared as person player
end namespace
namespace client
	using app.inner
end namespace

print len(app.title(12)); sizeof(app.title("a")); len(app.inner.title); len(client.title()); len(.title(1))
print len(app.strptr(3)); len(app.title(2) + "x"); bit(app.mask(), 7); bitreset(app.mask(), 7)
app.player.fullname = "Ada Lovelace"
print len(app.player.fullname)
dim heading as typeof(app.title(1)) = "text"
print heading

type Store
	static owner as string
	declare static function made(n as integer) as string
	as long id
end type
type Config extends Store
	const flag1 = 1, flag2 = 4
	enum mode
		slow, fast
	end enum
	type Entry
		static last as string
		as short n
	end type
	static as string path, names(any)
	static as zstring * 20 fixed
	declare static function text overload(n as integer) as string
	declare static function text(n as string) as short
	declare function count() as short
	declare sub tell()
	as string field
	as string * 5 code
	as Entry first
end type
dim as string Store.owner, Config.path, Config.names(any), Config.Entry.last
dim Config.fixed as zstring * 20
function Store.made(n as integer) as string
	return string(n, "m")
end function
function Config.text(n as integer) as string
	return string(n, "t")
end function
function Config.text(n as string) as short
	return 1
end function
function Config.count() as short
	return 1
end function
sub Config.tell()
	print len(Config.path); len(path); len(Config.text(6)); len(Store.owner); len(Config.code)
end sub
type Alias_ as Config

dim as Config c
redim Config.names(3)
Config.path = "/etc/app" : Config.names(2) = "two" : Config.fixed = "fixed" : Config.Entry.last = "last"
Store.owner = "me"
print len(Config.path); len(Config.names(2)); len(Config.text(5)); len(Config.fixed); len(Config.path + "x")
print len(Config.owner); len(Config.made(7)); len(Config.first.last); len(Alias_.path); len(typeof(c).path)
print sizeof(Config.names(2)) = sizeof(string); sizeof(Config.text("")); sizeof(Config.fixed); sizeof(Config.count)
print bit(Config.flag1 or Config.flag2, 2); sizeof(Config.mode.fast) = sizeof(integer)
c.tell()

' Of a field there is only the type.
print len(Config.field) = sizeof(string); len(Config.code); sizeof(Config.code); len(Config.first.n)
