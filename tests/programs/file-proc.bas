' The files of /proc say that they are empty. They are read to their end all the same.
' targets: linux-x86_64 linux-x86
dim as string text
dim as long lines
open "/proc/self/status" for input as #1
while not eof(1)
    line input #1, text
    lines += 1
wend
print lines > 5; left(text, 1) <> ""
