' The end of a program tells what nobody asked for: the last lines did not reach the disk.
' targets: linux-x86_64
' exit: 24
' stderr: runtime error 24
open "/dev/full" for output as #1
print #1, "lost"
print "done"
