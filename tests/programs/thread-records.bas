' Threads that change the records of one file, each with a number of its own, lose nothing.
const PLACE = "zq-thread-records.tmp", RECORDS = 5
dim shared as any ptr guard
guard = mutexcreate()

sub move(unused as any ptr)
  dim as long f, a, b
  for i as long = 0 to 999
    if i mod 10 = 0 then f = freefile : open PLACE for random as #f len = 4
    dim as long x = 1 + i mod RECORDS, y = 1 + (i + 1) mod RECORDS
    mutexlock guard
    get #f, x, a : get #f, y, b
    a -= i : b += i
    put #f, x, a : put #f, y, b
    mutexunlock guard
    if i mod 10 = 9 then close #f
  next
end sub

dim as long value = 10
open PLACE for random as #1 len = 4
for i as long = 1 to RECORDS : put #1, i, value : next
close
dim as any ptr threads(1 to 4)
for i as long = 1 to 4 : threads(i) = threadcreate(@move) : next
for i as long = 1 to 4 : threadwait threads(i) : next
mutexdestroy guard
open PLACE for random as #1 len = 4
for i as long = 1 to RECORDS : get #1, i, value : print value; : next
close : kill PLACE : print
