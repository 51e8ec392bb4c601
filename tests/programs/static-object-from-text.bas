' A STATIC object is built once, at the first call, and so are the temporaries of its arguments.
type Named
    text as string
    declare constructor(text as string)
    declare destructor()
end type
constructor Named(text as string)
    this.text = text
    print "+"; text
end constructor
destructor Named()
    print "-"; text
end destructor

sub count()
    static first as Named = Named(space(2) + "a"), calls as integer
    calls += 1
    print first.text; calls
end sub
count
count

' Static arrays of one name, each with its own elements
type Part
    text as string
end type
sub odd
    static parts() as Part
    redim preserve parts(1)
    parts(1).text += "1"
    print parts(1).text
end sub
sub even
    static parts() as Part
    redim preserve parts(1)
    parts(1).text += "2"
    print parts(1).text
end sub
odd : even : odd : even
