' zqc: -maxerr inf
' What derived types must get from their base, and what overrides must keep.
type Base1
    n as long
    declare constructor(x as long)
end type
constructor Base1(x as long)
end constructor
type NoConstructor extends Base1
    s as string
end type ' error 186: Missing default constructor implementation (base UDT without default constructor requires manual initialization), found 'end' (NOCONSTRUCTOR extends BASE1)
type NoCopy extends Base1
    s as string
    declare constructor()
end type ' error 188: Missing UDT.constructor(byref as const UDT) implementation (base UDT without default constructor requires manual initialization), found 'end' (NOCOPY extends BASE1)
constructor NoCopy()
end constructor

type Closed
    n as long
private:
    declare constructor()
    declare constructor(x as string)
    declare destructor()
end type
constructor Closed()
end constructor
constructor Closed(x as string)
end constructor
destructor Closed()
end destructor
type FromClosed extends Closed
    m as long
end type ' error 208: Accessing base UDT's private destructor
dim c1 as Closed ' error 204: The default constructor has no public access
dim c2 as Closed = Closed("x") ' error 205: Constructor has no public access
dim pc as Closed ptr
delete pc ' error 206: Destructor has no public access
type NoBase extends Base1
    m as long
    declare constructor()
    declare constructor(byref x as const NoBase)
end type
constructor NoBase()
end constructor
constructor NoBase(byref x as const NoBase)
    base(x.n)
end constructor
function unset() as Base1
    function = Base1(1)
end function ' error 184: Function result TYPE has no default constructor
union Shared_
    n as long
    c as Closed ' error 163: Fields with constructors cannot be part of UNION's or nested TYPE's
end union

type Animal extends object
    n as long
    declare virtual function age() as long
    declare virtual sub feed(x as long)
    declare virtual sub call_()
    declare virtual function name() as string
    declare abstract sub sleep()
end type
function Animal.age() as long : return 1 : end function
sub Animal.feed(x as long) : end sub
sub Animal.call_() : end sub
function Animal.name() as string : return "" : end function
type Cat extends Animal
    declare function age() as double ' error 225: Override has different return type than overridden method
    declare sub feed(byref x as long) ' error 231: Override has different parameters than overridden method
    declare const sub call_() ' error 230: Override is a CONST member
    declare function name stdcall() as string ' error 226: Override has different calling convention
end type
dim a as Animal ' error 306: UDT has unimplemented abstract methods

' pointers between types that are no relatives
type Plain
    n as long
end type
type Heir extends Plain
    m as long
end type
dim number as long ptr, plain_ as Plain ptr, heir_ as Heir ptr, other as Base1 ptr
heir_ = cptr(Heir ptr, plain_)
heir_ = plain_ ' error 181: Invalid assignment/conversion
heir_ = cptr(Heir ptr, number) ' error 300: Casting derived UDT pointer from incompatible pointer type
heir_ = cptr(Heir ptr, other) ' error 301: Casting derived UDT pointer from unrelated UDT pointer type
number = cptr(long ptr, heir_) ' error 302: Casting derived UDT pointer to incompatible pointer type
other = cptr(Base1 ptr, heir_) ' error 303: Casting derived UDT pointer to unrelated UDT pointer type

declare sub both overload (x as long, y as double)
declare sub both(x as double, y as long)
both(1.5, 2.5) ' error 98: Ambiguous call to overloaded function

' OVERRIDE names what the base lacks, where that is one word.
type Shape extends object
    n as long
    declare sub draw(x as long)
    declare virtual sub clear()
    declare property size() as long
end type
type Round extends Shape
    declare sub draw(x as long) override ' error 223: Not overriding any virtual method, found ''' (sub SHAPE.DRAW(as long) is not VIRTUAL)
    declare sub clear() override
    declare property size() as long override ' error 223: Not overriding any virtual method, found ''' (property SHAPE.SIZE() as long is not VIRTUAL)
    declare sub paint() override ' error 223: Not overriding any virtual method
end type
type Ball extends Round
    declare sub draw(x as string) override ' error 223: Not overriding any virtual method
end type
