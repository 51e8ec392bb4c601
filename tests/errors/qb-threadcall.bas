' zqc: -lang qb
' The classic dialect has no threads.
sub work
end sub
dim thread as any __ptr
thread = __threadcall work ' error 288: Unsupported function
