' targets: linux-x86_64
' Lines that several threads print stay whole, long and wide ones too.
enum : THREADS = 4 : LINES = 3000 : WIDTH_ = 600 : end enum

sub prints(byval letter as any ptr)
    dim as string text = string(WIDTH_, cint(letter))
    dim as wstring * WIDTH_ + 1 wide = wstring(WIDTH_, cint(letter))
    for i as integer = 1 to LINES
        if i and 1 then print text else print wide
    next
end sub

if command(1) = "print" then
    dim as any ptr thread(1 to THREADS)
    for i as integer = 1 to THREADS : thread(i) = threadcreate(@prints, cptr(any ptr, 64 + i)) : next
    for i as integer = 1 to THREADS : threadwait thread(i) : next
    end
end if

dim as integer whole, others
dim as string text
open pipe command(0) & " print" for input as #1
do until eof(1)
    line input #1, text
    if text = string(WIDTH_, text) then whole += 1 else others += 1
loop
close
print whole; others
