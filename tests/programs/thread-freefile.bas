' Each thread opens the number that it got from FREEFILE, and the one that it has closed, whatever the others do between
' the two.
const THREADS = 6
dim shared as integer refused(1 to THREADS)
sub work(byval argument as any ptr)
    dim as integer n = cast(integer, argument)
    dim as string path = "zq-freefile" & n & ".tmp"
    for i as integer = 1 to 300
        dim as long file = freefile
        if open(path for output as #file) = 0 then close #file else refused(n) += 1
        if open(path for input as #file) = 0 then close #file else refused(n) += 1
    next
    kill path
end sub
sub startall()
    dim as any ptr running(1 to THREADS)
    for i as integer = 1 to THREADS : running(i) = threadcreate(@work, cast(any ptr, i)) : next
    for i as integer = 1 to THREADS : threadwait running(i) : next
    for i as integer = 1 to THREADS : print refused(i); : next
end sub
dim as long own = freefile
startall
open "zq-freefile.tmp" for output as #own
print own; freefile
close
kill "zq-freefile.tmp"

' The same behind one that has closed all numbers.
for i as integer = 1 to 255 : open "zq-freefile.tmp" for append as #i : next
print freefile;
close
kill "zq-freefile.tmp"
startall
print freefile
