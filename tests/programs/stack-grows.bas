' targets: linux-x86_64
' sanitizers: where a program starts another, they take its stack for no larger than it was at the start
' Local arrays may need more room together than systems give a program. Those that it starts get what it got.
dim as double a(500, 500), b(500, 500), c(500, 500), d(500, 500), e(500, 500)
a(500, 500) = 1 : e(0, 0) = 2
print a(500, 500) + b(1, 1) + c(1, 1) + d(1, 1) + e(0, 0)

function deep(n as long) as long
    dim room(0 to 999) as byte
    room(n mod 1000) = 1
    return iif(n = 0, 0, deep(n - 1) + room(n mod 1000))
end function
print deep(50000)

const islarge = "ulimit -s | grep -qx 102400"
dim answer as string
open pipe islarge & " || echo usual" for input as #1
line input #1, answer
close #1
print answer; shell(islarge); exec("/bin/sh", "-c """ & islarge & """")
