' zqc: -exx
' A pointer is checked where it is read, behind the calls in its index.
dim shared as string t
dim shared as integer ptr p
function one() as integer
    t = "abcd" + space(5000)
    *p = -99 : p[1] = -99
    delete[] p
    p = new integer[500]
    p[1] = 7
    return 1
end function
t = "abcd"
p = new integer[2]
print t[one()]; p[one()]; p[one()] + t[one()]
