' In EXTERN "c++" the destructors that the compiler adds are called as those that the program writes.
extern "c++"
type Parent extends object
    n as long
    declare virtual destructor()
    declare virtual function twice() as long
end type
type Child extends Parent
    s as string
    declare virtual function twice() as long override
end type
end extern
destructor Parent()
    print "destroyed"; n
end destructor
function Parent.twice() as long
    return n * 2
end function
function Child.twice() as long
    return n * 2 + len(s)
end function
dim p as Parent ptr = new Child
p->n = 4
print p->twice()
delete p
