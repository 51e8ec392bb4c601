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
