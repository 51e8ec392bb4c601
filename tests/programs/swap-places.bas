' SWAP knows both places before it changes either.
dim as integer a(1 to 3) = { 10, 20, 30 }, i = 2
swap i, a(i)
print i; a(1); a(2); a(3)

type Node
    value as integer
    follower as Node ptr
end type
dim as Node x, y
dim as Node ptr p = @x
x.follower = @y
swap p, p->follower
print p = @y; x.follower = @x

type Bits
    low : 3 as ulong
    high : 5 as ulong
end type
dim as Bits one, many(0 to 1)
one.low = 5 : one.high = 9 : many(1).low = 2
i = 1
swap one.low, many(i).low
print one.low; many(1).low; one.high

dim as string words(1 to 2) = { "one", "two" }
swap words(i), words(i + 1)
print words(1); words(2)
