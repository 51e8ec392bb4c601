' zqc: -e
' targets: linux-x86_64 win64
' leaks: what the threads of the program had allocated when the error ends it
' stderr: runtime error 7 at line 21
' The first run-time error ends the program with its number, whatever other threads do with files meanwhile.
const path = "zq-thread-error.tmp"
enum : THREADS = 4 : RUNS = 10 : end enum

sub writes(byval unused as any ptr)
    for i as integer = 1 to 10000000
        put #1, , i
    next
end sub

if command(1) = "fail" then
    open path for binary as #1
    for i as integer = 1 to THREADS
        threadcreate(@writes)
    next
    sleep 5
    error 7
end if

dim as integer matches
for i as integer = 1 to RUNS
    matches -= exec(command(0), "fail") = 7
next
kill path
print matches
