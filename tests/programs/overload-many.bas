' A name with more overloads than anybody wants to compare one by one
type later as comeslater

#macro kind(n)
    type kind##n
        as long value
    end type
    sub show overload(x as kind##n, y as long = n)
        print #n; x.value; y
    end sub
#endmacro
kind(1)
kind(2)
kind(3)
kind(4)
kind(5)
kind(6)
kind(7)
kind(8)
kind(9)
kind(10)
kind(11)
kind(12)
kind(13)
kind(14)
kind(15)
kind(16)

type derived extends kind16
    as long more
end type

type comeslater
    as long value
end type

declare sub show(x as later, y as later)
sub show(x as double)
    print "double"; x
end sub
sub show(x as string)
    print "string "; x
end sub
sub show(byref x as const kind1, y as string)
    print "kind1 and string "; y
end sub
sub show(x as boolean)
    print "boolean "; x
end sub
sub show()
    print "nothing"
end sub
sub show(x as later, y as later)
    print "later"; x.value; y.value
end sub

dim as kind1 first = (10)
dim as kind16 last = (160)
dim as derived d
d.value = 7
dim as later l = (5)
dim as string * 3 fixed = "abc"
show(first)
show(first, 2)
show(first, "text")
show(last)
show(d)
show(1.5)
show(3)
show(fixed)
show("literal")
show()
show(true)
show(l, l)
