' zqc: -lang zqlite
' Temporaries of a default value are made and destroyed by each call, also where the dialect has no blocks.
function marked(text as string) as string
    function = text & "!"
end function
function joined(a as string, byval b as string = marked("b"), c as string = marked("c" + marked("d"))) as string
    function = a & b & c
end function
type Entry
    size as integer = len(marked("abc"))
end type
for i as integer = 1 to 3
    print joined("a" & i); " "; joined("a", "x")
next
dim as Entry e
print e.size
