' An assigned text is complete before anybody sees it, whatever its parts do.
dim shared s as string
function bracketed() as string
    return "[" + s + "]"
end function
sub appendto(byref t as string)
    t = t + "," + t
    t += "." + t
end sub
type LINE
    text as string
    short as string * 4
end type

s = "x" : s = "a" + bracketed() : print s
s = "x" : s += bracketed() + s : print s
s = s + "b" + s : print s
s = "q" : appendto s : print s

dim as LINE l, m
dim as LINE ptr p = @l
l.text = "one" : p->text += "-" + l.text : print l.text
p->text = p->text + "!" & 1 & true : print l.text
l.short = "ab" + "cdef" : l.short = l.short + "z" : print l.short
m = l : l.text = "" : print m.text; len(l.text)

dim as wstring * 20 w = "wide"
w = w + " text" : w += "!" : print w
w = "a" + w + str(1.5) : print w; w[1] = asc("w")
dim as zstring * 4 z = "zstring"
z = z + "x" : print z; z[0]; z = "zst"
print "abc" < "abd"; "abc" = s; "b" & "c" = "bc"; "a" + wstr("b") = "ab"
