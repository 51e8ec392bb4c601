' THREADCREATE without -mt: the module is compiled again for threads.
dim shared m as any ptr, total as integer
sub work(p as any ptr)
  for i as integer = 1 to 1000
    mutexlock m : total += cast(integer, p) : mutexunlock m
  next
end sub
m = mutexcreate()
dim a as any ptr = threadcreate(@work, cast(any ptr, 1)), b as any ptr = threadcreate(@work, cast(any ptr, 2))
threadwait a : threadwait b
mutexdestroy m
print __ZQ_MT__; total
