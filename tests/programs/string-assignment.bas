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

' Where the text goes is asked once, behind the whole text.
type job
    as string title, parts(0 to 9)
end type
dim shared as integer i
dim shared as string words(0 to 9)
dim as wstring * 10 wides(0 to 9)
dim as job jobs(0 to 9)
function slot() as integer
    i += 1
    return i
end function
words(slot()) = "job " & i & "." : print i; " "; words(1)
jobs(slot()).title = "job " & i & "." : print i; " "; jobs(2).title
jobs(2).parts(slot()) = "job " & i & "." : print i; " "; jobs(2).parts(3)
wides(slot()) = "job " & i & wstr(".") : print i; " "; wides(4)
words(2) = "2" : words(words(2)[0] - asc("0")) = "job " & i & "." : print words(2)

' A part may read the target by another name. Here it is "abc" each time.
type twin
    union
        as wstring * 9 u, v
        as zstring * 9 z
        type
            as ulong first
            as wstring * 8 rest
        end type
    end union
end type
dim shared as twin twins(1)
dim as string ptr q = @words(1)
dim byref e as string = words(1)
dim as wstring ptr wp = @twins(1).u
sub bracket(t() as twin)
    t(1).u = wstr("<") + twins(1).v + wstr(">")
end sub
words(1) = "abc" : words(1) = "<" + ucase(*q) + ">" : print words(1); " ";
words(1) = "abc" : words(1) += "." + right(*q, 2) : print words(1); " ";
words(1) = "abc" : words(1) = "<" + left(e, 2) + ">" : print words(1); " ";
words(1) = "abc" : words(1) = "<" + iif(*q = "abc", "same", "other") + ">" : print words(1)
twins(1).u = "abc" : twins(1).u = wstr("<") + left(*wp, 2) + wstr(">") : print twins(1).u; " ";
twins(1).u = "abc" : twins(1).u = wstr("<") + twins(1).v + wstr(">") : print twins(1).u; " ";
twins(1).u = "abc" : bracket twins() : print twins(1).u; " ";
twins(1).z = "abc" : twins(1).u = twins(1).z : print twins(1).u; " ";
twins(1).u = "abc" : twins(1).rest = wstr("<") + *cast(wstring ptr, @twins(1).first) + wstr(">") : print twins(1).rest; " ";
extern "C"
    extern as string outer, same alias "outer"
end extern
dim shared as string outer
outer = "abc" : same = "<" + outer + ">" : print outer

' The call may find another target for the text that stands before it.
i = 2 : words(2) = "two" : words(3) = "three"
words(i) = words(i) + str(slot()) : print words(2); " "; words(3); " ";
words(i) = words(i) + bracketed() : print words(3)

' RETURN gives up what FUNCTION = has stored, wherever the two stand: a text that stayed behind was lost.
function returned(n as integer) as string
    for i as integer = 1 to n
        if i = 3 then return "late " & n
        if i = 4 then return wstr("never")
        function = string(50, "-")
    next
    if n = 2 then return wstr("wide ") & n
    if n = 1 then return str(n)
end function
for i as integer = 0 to 3 : print returned(i); ","; : next : print
