' zqc: -w none
' Names that mean something else to an assembler
dim shared as long dx = 1, si = 2, bx = 3, st = 4, k1 = 5, lt = 6, near = 7, db0 = 8, offset = 9, eax = 10, byte_ = 11, tr7 = 12
sub gt(byval ptr_ as long)
    print ptr_ + dx
end sub
sub cr0()
    print "cr0"; si + bx
end sub
function db1() as long
    return db0 + st
end function
gt(k1)
cr0()
print db1(); lt + near + offset + eax + tr7

' The same as the linker knows them
namespace c
extern "C"
dim shared k1 as long = 1, offset as long = 2, flat as long = 3, xmm7 as long = 4
common shared near as long
sub cr0()
    near += 5
    print k1; offset; flat; xmm7; near
end sub
end extern
end namespace
c.cr0()
