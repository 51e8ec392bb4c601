' targets: linux-x86_64 linux-x86
' exit: 24
' stderr: runtime error 24
' natively: an emulator's /proc/self/mem is not the program's
' A read that fails is no end of the file: ERR, CLOSE and the exit code tell it, and so does a line that was cut.
extern "C"
    declare function mmap(address as any ptr, size as uinteger, rights as long, flags as long, file as long, offset as integer) as any ptr
    declare function munmap(address as any ptr, size as uinteger) as long
end extern
const memory = "/proc/self/mem", page = 4096, rights = 3, private_anonymous = &h22
dim s as string, n as integer, bytes(1 to 100000) as ubyte

' One page can be read, the next one cannot.
dim text as zstring ptr = mmap(0, 2 * page, rights, private_anonymous, -1, 0)
for i as integer = 0 to page - 1
    (*text)[i] = iif(i mod 10 = 9, 10, 97)
next
munmap(cptr(ubyte ptr, text) + page, page)
open memory for binary access read as #1
seek #1, clngint(cuint(text)) + 1
do until eof(1)
    line input #1, s
    if err then exit do
    n += 1
loop
print n; len(s); err
close #1
print err

open memory for input as #1
input #1, n : print err;
s = input(1, #1) : print err;
err = 0
print eof(1); err
close #1
open memory for binary access read as #1
get #1, , n : print err;
get #1, , bytes() : print err

' Nor is a folder that can't be read an empty one.
shell "ln -s zq-loop zq-loop"
err = 0 : print dir("zq-none*"); err; dir("zq-loop/*"); err
kill "zq-loop"
