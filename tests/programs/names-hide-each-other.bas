' Which symbol a name means: blocks over procedures, locals over members, members over the main code.
type T
    x as long
    declare sub store()
    declare function own(byval x as long) as long
end type

dim shared s as long = 1
dim x as long = 2

sub T.store()
    x = 30
end sub

function T.own(byval x as long) as long
    this.x += x
    return x
end function

sub blocks()
    dim s as long = 10
    scope
        dim s as long = 20
        s += 1
        print "block"; s
    end scope
    s += 1
    print "procedure"; s
end sub

dim v as T
v.store()
print "member"; v.x; v.own(5); v.x
blocks()
print "module"; s; x

scope
    dim x as string = "text"
    print x
end scope
print x

' a type of data and the function that fills it, as in C
type stat
    size as long
end type
declare function stat(byref result as stat) as long

function stat(byref result as stat) as long
    result.size = 7
    return 1
end function

dim found as stat
print stat(found); found.size

' where only a type can stand, a field, parameter or method of its name hides none
namespace goods
    type item
        size as long
    end type
end namespace
using goods
type part
    as long size(4)
end type
type machine
    type part
        as long size(1)
    end type
    spare as part
end type
type shelf extends machine
    declare constructor(item as item ptr)
    declare function copy() as item ptr
    declare function shelf() as shelf ptr
    item as item ptr
    part as part            ' the base's
    rest(1) as part
end type
constructor shelf(item as item ptr)
    dim first as item ptr = item
    this.item = first
end constructor
function shelf.copy() as item ptr
    return cast(item ptr, new item(item->size + 1))
end function
function shelf.shelf() as shelf ptr
    return @this
end function
dim ware as item = (4)
dim wares as shelf = shelf(@ware)
dim more as item ptr = wares.shelf()->copy()
print more->size; sizeof(wares.rest(0)) = sizeof(machine.part)
delete more

' but TYPE name AS can mean a type that follows
namespace shapes
    declare function part() as long
    type piece as part
    type part
        as long size(9)
    end type
end namespace
print sizeof(shapes.piece); sizeof(part)

' A pointer hides its type's size from no ALLOCATE, and a value without members leaves "." to the type of its name
enum kind explicit
    tool, toy
end enum
type ware_alias as goods.item
type crate
    as long size(6)
    crate as crate ptr
    const limit = 3
    enum form explicit
        flat = 5
    end enum
    declare static function build() as crate ptr
end type
function crate.build() as crate ptr
    return callocate(limit, sizeof(crate))
end function
type box
    item as item ptr
    ware_alias as ware_alias ptr
    crate(1) as any ptr
    kind as ubyte
    part as string
    declare sub fill()
    declare property form() as long
end type
enum form explicit
    round = 8
end enum
property box.form() as long
    return form.round
end property
sub box.fill()
    item = callocate(sizeof(item))
    item->size = sizeof(item)
    crate(1) = crate.build()
    if kind = kind.tool then kind = kind.toy
    part = "four"
    print sizeof(ware_alias); sizeof(crate) >= 32; sizeof(crate ptr) = sizeof(any ptr); len(part); crate.limit; crate.form.flat
end sub
dim shared item as item
dim kind as kind, full as box
full.fill()
print full.item->size = sizeof(goods.item); full.kind = kind.toy; full.form; kind = kind.tool
deallocate full.item
deallocate full.crate(1)

' A blank in front of "." tells a call from the type of its name
enum move explicit
    left = 4
end enum
sub move(byval x as long, byval y as long)
    print "move"; x; y
end sub
type token
    kind as long
    declare function form(text as string) as form
end type
function token.form(text as string) as form
    return form.round
end function
dim word as token = (2)
with word
    move .kind, move.left
    print .form("a") = form.round; move _
        .left
end with
enum turn explicit
    left = 5
end enum
sub turn overload(byval angle as long)
    print "turn"; angle
end sub
dim shared angle as long = 90
turn .angle

' An array has no members by itself
type shop
    crate(1) as crate
    declare sub fill()
end type
sub shop.fill()
    crate(1).size(2) = crate.limit
    print crate(1).size(2)
end sub
dim corner as shop
corner.fill()
