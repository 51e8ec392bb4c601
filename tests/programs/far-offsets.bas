' targets: linux-x86_64 win64 linux-aarch64
' Records that lie on both sides of the highest offset that an instruction holds, and a length beyond it
type five
    as longint a, b, c, d, e
end type
type block
    as ubyte bytes(0 to 299)
end type
dim shared as ubyte source(0 to 999), target(0 to 999)
for i as long = 0 to 999
    source(i) = i and 255
next
function increased(byval t as five) as five
    t.a += 1
    return t
end function

const edge = 2147483647
dim as ubyte ptr from = @source(500) - edge, into = @target(500) - edge
for i as long = 1 to 2
    *cast(five ptr, into + (edge - 8)) = increased(*cast(five ptr, from + (edge - 8)))
    *cast(block ptr, into + (edge + 100)) = *cast(block ptr, from + (edge + 100))
    *cast(block ptr, into + (edge - 299)) = *cast(block ptr, from + (edge - 299))
    clear into[edge - 20], i, 40
    print target(200); target(201); target(479); target(480); target(519); target(520); target(899); target(900)
next

if command = "never" then
    dim bytes as ubyte ptr = new ubyte[3000000000]
    delete[] bytes
end if
