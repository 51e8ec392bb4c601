' Module constructors run in the order of their priorities, then of the source; destructors the other way round.
sub a() constructor
    print "a"
end sub
sub b() constructor
    print "b"
end sub
sub first() constructor 101
    print "101"
end sub
sub c() destructor
    print "destructor a"
end sub
sub d() destructor
    print "destructor b"
end sub
print "program"
sub second() constructor 101
    print "101 again"
end sub
