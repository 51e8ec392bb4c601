' A method that returns a reference is a place: for SWAP, READ and GET, also at the end of the line.
type Box
    n as long
    declare function at() byref as long
end type
function Box.at() byref as long
    return n
end function
dim as Box a, b
read a.at(), b.at()
data 5, 7
swap a.at(), b.at()
print a.n; b.n
a.at() += 1
print a.n
