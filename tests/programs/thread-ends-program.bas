' END ends the program with its destructors, also in a thread and while others wait.
' exit: 7
type Guest
    declare destructor()
    as string name
end type

destructor Guest()
    print "goodbye, "; name
end destructor

dim shared as Guest visitor
dim shared as any ptr never, waited

sub waits(unused as any ptr)
    mutexlock never
end sub

sub ends(unused as any ptr)
    sleep 20
    print "the end"
    end 7
end sub

visitor.name = "Ada"
never = mutexcreate()
mutexlock never
waited = threadcreate(@waits)
threadcreate(@ends)
threadwait waited
print "never"
