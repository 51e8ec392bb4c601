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
close

' What has been read ahead stays where it can't be read again.
dim as long first, second, expected
open "/proc/sys/kernel/printk" for input as #1
input #1, first, expected
open "/proc/sys/kernel/printk" for binary access read as #2
input #2, first : shell "exit" : input #2, second
print second = expected; err
