' zqc: -e
' targets: linux-x86_64 linux-x86 win64 win32 linux-aarch64 linux-arm linux-powerpc64le
' exit: 34
' stderr: runtime error 34
' leaks: what the recursions had allocated when the error ends them
' An endless recursion in a thread is an error as elsewhere, also where it stops the allocation of a text or where
' several threads meet it at once: what was printed is written.
function deep(n as integer, text as string) as integer
    dim longer as string = text & space(40)
    return deep(n + 1, left(longer, 10)) + len(longer)
end function

sub work(start as integer)
    deep(start, "text")
end sub
' On Windows one: wine may hang where a program ends while its threads wait for each other in the C library.
#ifdef __ZQ_WIN32__
const RECURSIONS = 1
#else
const RECURSIONS = 3
#endif
dim as any ptr last
print "begun"
for i as integer = 1 to RECURSIONS
    last = threadcall work(i)
next
threadwait last
