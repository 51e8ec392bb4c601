' zqc: -exx
' A pointer is checked where it is read, behind the calls in its index.
dim shared as string t, words(0 to 3)
dim shared as string ptr wanted
dim shared as integer ptr p
function one() as integer
    t = "abcd" + space(5000)
    *p = -99 : p[1] = -99
    delete[] p
    p = new integer[500]
    p[1] = 7
    wanted = @words(2)
    return 1
end function
t = "abcd"
p = new integer[2]
print t[one()]; p[one()]; p[one()] + t[one()]
words(1) = "early" : words(3) = "late" : wanted = @words(0)
print "<" & wanted[one()] & ">"
