' Private members are the structure's own, protected ones those of its heirs, too.
type Base1
    n as long
    declare sub free_()
private:
    p as long
    declare sub hidden()
protected:
    q as long
    declare sub inherited()
end type
sub Base1.free_()
    p = 1 : hidden()
end sub
sub Base1.hidden()
end sub
sub Base1.inherited()
end sub

type Heir extends Base1
    declare sub test()
end type
sub Heir.test()
    q = 1
    inherited()
    p = 2 ' error 202: Illegal member access
    hidden() ' error 202: Illegal member access
end sub

dim d as Heir
d.n = 1
d.free_()
d.p = 1 ' error 202: Illegal member access
d.q = 1 ' error 202: Illegal member access
d.inherited() ' error 202: Illegal member access
