' targets: linux-x86_64
' leaks: what the threads have allocated when the program ends
' END gets its turn among threads that never stop opening and writing files.
const THREADS = 3, RUNS = 8
sub writes(byval argument as any ptr)
    dim as integer file = cast(integer, argument)
    do
        open "zq-busy" & file & ".tmp" for output as #file
        print #file, file
        close #file
    loop
end sub
if command(1) = "write" then
    for i as integer = 1 to THREADS : threadcreate(@writes, cast(any ptr, i)) : next
    sleep 5, 1
    end 7
end if
dim as double start = timer
for i as integer = 1 to RUNS
    if exec(command(0), "write") <> 7 then print "not ended"
next
for i as integer = 1 to THREADS : kill "zq-busy" & i & ".tmp" : next
print iif(timer - start < 16, "in time", "late")
