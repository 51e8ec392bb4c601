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

' Its routines can also be called by their own names.
dim as string text = "abcdef"
zq_LeftSelf(text, 3)
dim as long from(2) = {1, 2, 3}, into(2)
zq_MemMove(into(0), from(1), 8)
zq_MemCopy(into(2), from(0), 4)
zq_ErrorSetModName("module") : zq_ErrorSetFuncName("procedure")
print text; into(0); into(1); into(2); " "; *zq_ErrorSetModName(""); " "; *zq_ErrorSetFuncName("")
