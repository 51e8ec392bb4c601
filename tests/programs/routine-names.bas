' A program may use the runtime library's names for things of its own: conversions and NEW go on working.
type val
    as integer x
end type
type allocate
    as integer y
end type
#undef valint
function valint(byref text as string) as long
    return -1
end function

dim as string number = "2.5", whole = "12"
print cdbl(number); clng(whole); valint(whole)
dim as allocate ptr p = new allocate
p->y = 4
print p->y
delete p
