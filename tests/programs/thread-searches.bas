' Each thread has a DIR search of its own.
const prefix = "zq-thread-searches-"
for i as integer = 1 to 3
    open prefix & i for output as #1 : close #1
next

sub other(unused as any ptr)
    print len(dir(prefix & "*")); len(dir(prefix & "none"))
end sub
dim as integer count
dim as string found = dir(prefix & "*")
while len(found) > 0
    count += 1
    threadwait threadcreate(@other)
    found = dir()
wend
print count
kill prefix & 1 : kill prefix & 2 : kill prefix & 3
