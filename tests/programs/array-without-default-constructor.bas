' Elements that are all given need no default constructor, neither to be made nor to be destroyed.
type Item
    declare constructor(n as long)
    declare destructor()
    n as long
end type
constructor Item(n as long)
    this.n = n
end constructor
destructor Item()
    print "~"; str(n); " ";
end destructor
type Pair
    items(0 to 1) as Item = {Item(3), Item(4)}
end type
sub test()
    dim x(...) as Item = {Item(1), Item(2)}
    print x(1).n
end sub
test()
dim p as Pair
print p.items(1).n
