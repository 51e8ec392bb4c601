' zqc: -e
' A procedure's error handler ends with it. What is called next from the same place has the caller's.
type Task extends object
    declare virtual sub run()
end type
type Failing extends Task
    declare sub run() override
end type

sub careful()
    on error goto failed
    print "careful"
    exit sub
failed:
    print "not reached"; err
end sub
sub careless()
    error 7
end sub
sub Task.run()
    careful()
    on error goto failed
    return
failed:
    print "not reached"; err
end sub
sub Failing.run()
    error 8
end sub

dim as sub() calls(0 to 1) = { @careful, @careless }
dim as Task good
dim as Failing bad
dim as Task ptr tasks(0 to 1) = { @good, @bad }
dim as integer rounds

on error goto failed
for i as integer = 0 to 1
    calls(i)()
next
end 1

failed:
print "main"; err; erl
rounds += 1
if rounds = 2 then end 0
for i as integer = 0 to 1
    tasks(i)->run()
next
end 1
