' A SHARED object exists before constructor procedures run, and outlives destructor procedures.
type Counter
    declare constructor()
    declare destructor()
    as integer value
end type

constructor Counter()
    value = 5
end constructor

destructor Counter()
    print "gone"
end destructor

dim shared as Counter calls

sub early() constructor
    calls.value += 1
end sub

sub late() destructor
    print "late"; calls.value
end sub

print "main"; calls.value
