' A type's own result form holds in its method bodies too, for virtual calls and procedure pointers.
type Item extends object
    n as long
    next_ as function(byref from as Item) as Item
    declare constructor(n as long = 0)
    declare destructor()
    declare virtual function twice() as Item
    declare function four() as Item
end type
constructor Item(n as long)
    this.n = n
end constructor
destructor Item()
    print "~"; str(n); " ";
end destructor
function Item.twice() as Item
    return Item(n * 2)
end function
function Item.four() as Item
    dim as function(byref from as Item) as Item again = next_
    dim as Item ptr p = @this
    return again(p->twice())
end function
function doubled(byref from as Item) as Item
    return Item(from.n * 2)
end function
scope
    dim as Item a = Item(5)
    a.next_ = @doubled
    print a.four().n
    print a.next_(a).n
end scope
