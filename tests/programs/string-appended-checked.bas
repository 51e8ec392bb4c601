' zqc: -exx
' Where an index or a pointer is checked, a text that grows stays in its place, too.
type Page
    as string html
end type
dim as string rows(1 to 2), word = "word"
dim as integer k = 2
rows(k) = word
dim as const zstring ptr place = strptr(rows(k))
rows(k) = rows(k) & "s" & k
print rows(k); place = strptr(rows(k))
dim as Page ptr p = new Page
p->html = word
place = strptr(p->html)
p->html = p->html & "s" & k
print p->html; place = strptr(p->html)
delete p
