' Exits past many objects share their destructor calls: each object still goes once, the newest first.
type Item
    as integer id
    declare constructor(id as integer)
    declare destructor()
end type

constructor Item(id as integer)
    this.id = id
end constructor

destructor Item()
    print id;
end destructor

#macro step_(n)
    dim as Item item##n = n
    if last = n then
        if way = "sub" then exit sub
        if way = "for" then exit for
        if way = "goto" then goto away
        last = 0
        goto again
    end if
#endmacro

sub leave_(way as string, byval last as integer)
    print way; last; ":";
    dim as Item outer = 100
    for i as integer = 1 to 2
        dim as Item inner = 101
again:
        step_(1): step_(2): step_(3): step_(4): step_(5): step_(6): step_(7): step_(8): step_(9)
        if last > 0 then
            dim as Item block = 102
            step_(10): step_(11): step_(12): step_(13): step_(14): step_(15): step_(16): step_(17): step_(18)
        end if
        exit for
    next
    print " out";
away:
    print " away";
end sub

for last as integer = 15 to 18
    leave_("sub", last)
    print
    leave_("for", last)
    print
    leave_("goto", last)
    print
    leave_("back", last)
    print
next
