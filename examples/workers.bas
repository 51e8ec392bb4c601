' Threads that share a queue of work: how long does each number's Collatz sequence get?
'
' A worker waits until there is a job, takes it, and works without holding the others up.
const workers = 4, jobs = 12, jobsize = 5000

type Job
    as longint first, last
    as longint best          ' the number with the longest sequence ...
    as integer steps         ' ... and its length
end type

type Queue
    declare constructor()
    declare destructor()
    declare sub add(job as Job ptr)
    declare function take() as Job ptr
    declare sub finish()
private:
    as Job ptr waiting(0 to jobs - 1)
    as integer head, tail
    as boolean finished
    as any ptr guard, changed
end type

constructor Queue()
    guard = mutexcreate()
    changed = condcreate()
end constructor

destructor Queue()
    conddestroy(changed)
    mutexdestroy(guard)
end destructor

sub Queue.add(job as Job ptr)
    mutexlock(guard)
    waiting(tail) = job
    tail += 1
    condsignal(changed)
    mutexunlock(guard)
end sub

' Null when all is done
function Queue.take() as Job ptr
    mutexlock(guard)
    while head = tail andalso not finished
        condwait(changed, guard)
    wend
    dim as Job ptr job = 0
    if head < tail then
        job = waiting(head)
        head += 1
    end if
    mutexunlock(guard)
    return job
end function

sub Queue.finish()
    mutexlock(guard)
    finished = true
    condbroadcast(changed)
    mutexunlock(guard)
end sub

function collatz(byval n as longint) as integer
    dim as integer steps = 0
    while n > 1
        n = iif(n and 1, 3 * n + 1, n \ 2)
        steps += 1
    wend
    return steps
end function

sub work(argument as any ptr)
    dim as Queue ptr plan = argument
    do
        dim as Job ptr job = plan->take()
        if job = 0 then exit sub
        for n as longint = job->first to job->last
            dim as integer steps = collatz(n)
            if steps > job->steps then
                job->steps = steps
                job->best = n
            end if
        next
    loop
end sub

dim as Queue plan
dim as any ptr threads(1 to workers)
for i as integer = 1 to workers
    threads(i) = threadcreate(@work, @plan)
next

dim as Job list(0 to jobs - 1)
for i as integer = 0 to jobs - 1
    list(i).first = i * jobsize + 1
    list(i).last = (i + 1) * jobsize
    plan.add(@list(i))
next
plan.finish()
for i as integer = 1 to workers
    threadwait(threads(i))
next

for i as integer = 0 to jobs - 1
    print using "##### to #####: ##### takes ### steps"; list(i).first; list(i).last; list(i).best; list(i).steps
next
