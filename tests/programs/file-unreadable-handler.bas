' zqc: -e
' targets: linux-x86_64 linux-x86
' The handler of a read that fails may close the file; where only EOF has met the failure, CLOSE calls it.
const unreadable = "/proc/self/mem"
dim s as string
on error goto cannotread
open unreadable for input as #1
line input #1, s
end 1
cannotread:
print err; erl
close #1
on error goto cannotclose
open unreadable for input as #1
do until eof(1)
    line input #1, s
loop
close #1
end 1
cannotclose:
print err; erl
