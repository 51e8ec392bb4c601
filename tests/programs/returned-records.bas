' Two places that calls return: finding one may move the array that the other lies in.
type Sheet  ' large
    cells(0 to 199) as integer
end type
type Page   ' counts its constructors
    title as string
    declare constructor()
    declare destructor()
end type
type Name   ' owns memory, too
    text as string
end type
dim shared as integer made, ended
constructor Page() : made += 1 : end constructor
destructor Page() : ended += 1 : end destructor

#macro list_of(T, field, value)
type T##s
    items(any) as T
    declare operator [](i as integer) byref as T
end type
operator T##s.[](i as integer) byref as T
    if i > ubound(items) then redim preserve items(0 to i) : items(i).field = value
    return items(i)
end operator
#endmacro
list_of(Sheet, cells(199), i)
list_of(Page, title, "page " & i)
list_of(Name, text, "name " & i)

scope
    dim s as Sheets, p as Pages, n as Names
    s[0].cells(0) = 1 : s[0] = s[500] : s[2000] = s[0]
    p[0].title = "cover" : p[0] = p[500] : p[2000] = p[0]
    n[0].text = "first" : n[0] = n[500] : n[2000] = n[0]
    print s[0].cells(199); s[2000].cells(199); " "; p[0].title; ", "; p[2000].title; ", "; n[0].text; ", "; n[2000].text
end scope
print made = ended
