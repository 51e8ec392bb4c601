' targets: linux-x86_64
' A folder whose device fails while DIR reads it has not come to its end.
declare function errnoplace cdecl alias "__errno_location" () as long ptr
function readdir64 cdecl alias "readdir64" (byval folder as any ptr) as any ptr
    const EIO = 5
    *errnoplace() = EIO
    return 0
end function
err = 0
print dir("*"); err
print dir(); err
