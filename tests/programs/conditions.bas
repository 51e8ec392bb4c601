' CONDBROADCAST wakes who has waited before it, not the thread that waits behind it, and is not kept for later.
dim shared as any ptr guard, changed
dim shared as integer waiting, stored, most = 1, taken
sub fill(p as any ptr)
  for i as integer = 1 to 20
    mutexlock guard
    while stored = most : condbroadcast changed : condwait changed, guard : wend
    stored += 1
    condbroadcast changed
    mutexunlock guard
  next
end sub
sub drain(p as any ptr)
  for i as integer = 1 to 20
    mutexlock guard
    while stored = 0 : condbroadcast changed : condwait changed, guard : wend
    stored -= 1 : taken += 1
    condbroadcast changed
    mutexunlock guard
  next
end sub
sub wait_once(p as any ptr)
  mutexlock guard
  waiting += 1
  condwait changed, guard
  waiting -= 1
  mutexunlock guard
end sub

guard = mutexcreate : changed = condcreate
dim as any ptr threads(3) = {threadcreate(@fill), threadcreate(@drain), threadcreate(@fill), threadcreate(@drain)}
for i as integer = 0 to 3 : threadwait threads(i) : next
print taken; stored

condsignal changed                              ' nobody waits
for i as integer = 0 to 3 : threads(i) = threadcreate(@wait_once) : next
dim as integer all
do : sleep 1 : mutexlock guard : all = waiting = 4 : mutexunlock guard : loop until all
condsignal changed
do : sleep 1 : mutexlock guard : all = waiting < 4 : mutexunlock guard : loop until all ' a system may wake more
condbroadcast changed
conddestroy changed                             ' it may go when all have been woken
for i as integer = 0 to 3 : threadwait threads(i) : next
print waiting
mutexdestroy guard
