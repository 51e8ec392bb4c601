' An override takes its base's place, also through a base pointer; the type's name comes from its record.
type B extends object
    n as long
    declare virtual function one() as string
    declare virtual function two() as string
    declare abstract function three() as string
end type
function B.one() as string
    return "B.one"
end function
function B.two() as string
    return "B.two" & n
end function
type D extends B
    declare function one() as string override
    declare function three() as string override
end type
function D.one() as string
    return "D.one"
end function
function D.three() as string
    return "D.three"
end function
dim as D x
x.n = 5
dim as B ptr p = @x
print p->one(); " "; p->two(); " "; p->three()
print *p is D

' Destructors that the compiler makes are virtual when their base's is.
type part
    n as string
    declare destructor()
end type
destructor part()
    print "part "; n
end destructor
type level1 extends object
    declare virtual destructor()
end type
destructor level1()
    print "level1"
end destructor
type level2 extends level1
    q as part
end type
type level3 extends level2
    p as part
end type
dim as level3 ptr last = new level3
last->p.n = "3": last->q.n = "2"
dim as level1 ptr first = last
delete first

' What the second level leaves out, or only overloads, the third one overrides all the same. A destructor below a
' virtual one needs no word.
type shape extends object
    declare virtual operator cast() as string
    declare virtual sub draw()
    declare virtual destructor()
end type
operator shape.cast() as string
    return "a shape"
end operator
sub shape.draw()
    print "shape.draw"
end sub
destructor shape()
    print "shape"
end destructor
type box extends shape
    declare sub draw(n as integer)
    declare destructor()
end type
sub box.draw(n as integer)
    print "box.draw"; n
end sub
destructor box()
    print "box"
end destructor
type cube extends box
    declare operator cast() as string override
    declare sub draw() override
    declare destructor()
end type
operator cube.cast() as string
    return "a cube"
end operator
sub cube.draw()
    print "cube.draw"
end sub
destructor cube()
    print "cube"
end destructor
dim as shape ptr some = new cube
print *some
some->draw()
delete some
