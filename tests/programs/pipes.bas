' Pipes, and what is read and written through one file number.
' targets: linux-x86_64 linux-x86
' stdin: one
' stdin: two
dim as string text, received
const f = "zq-pipes.tmp"

' What was printed stands in front of what a command makes of its text.
line input text
open pipe "cat; echo end" for output as #1
print "printed before"
line input text
print #1, text
close #1
open pipe "cat; echo end" for output as #1
print "printed"
close #1

' The command reads what was just written.
open f for output as #2
print #2, "just written"
open pipe "cat " & f for input as #1
line input #1, text
print text
close #1

' A command that has ended is an error, and other files keep what they got. Programs that are started end as usual.
open pipe "exec true" for output as #1
do
    print #1, space(1000)
loop until err
print err; shell("kill -PIPE $$"); close(#1); close(#2)
open pipe "head -c 70000 >/dev/null" for output as #1     ' it takes a part of one PRINT
print #1, space(1000000)
print err; close(#1)
open f for input as #1
line input #1, text
print text
close #1
kill f

' What has been received stays when something is sent.
shell "mkfifo " & f
open f for binary as #1
print #1, "first" : print #1, "second"
line input #1, received
print #1, "third"
for i as integer = 1 to 2
    line input #1, text
    received &= " " & text
next
print received
close #1
kill f

' Threads that run commands get each its own one's text.
dim shared as long mixed
sub ask(number as any ptr)
    dim as string answer
    dim as long source = freefile
    for i as integer = 1 to 30              ' an emulator takes long to start a command
        dim as string question = cast(integer, number) & "-" & i
        open pipe "echo " & question for input as #source
        line input #source, answer
        close #source
        mixed += answer <> question
    next
end sub
dim as any ptr asker(1 to 4)
for i as integer = 1 to 4 : asker(i) = threadcreate(@ask, cast(any ptr, i)) : next
for i as integer = 1 to 4 : threadwait asker(i) : next
print mixed
