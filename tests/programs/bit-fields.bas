' Bit-fields share their storage unit and keep each other's bits.
type FLAGS
    low : 12 as ulong
    high : &hC as ulong
    set : 1 as boolean
end type
type MIXED
    done : 1 as boolean
    count : 5 as long
    whole as integer
end type
type ONEBIT
    b : 1 as boolean
end type
type FULL
    a : 32 as ulong
end type

dim as FLAGS f
f.low = 4095 : f.high = 5 : f.set = true
f.low -= 1
print f.low; f.high; f.set = true; sizeof(FLAGS)
f.high = f.low + 2 : f.set = f.low = 1
print f.low; f.high; f.set = true

dim as MIXED m = (true, 17, 99)
m.count += 3
print m.done = true; m.count; m.whole
m.done = false : m.count = 31
print m.done = true; m.count; m.whole

dim as ONEBIT bits(2)
bits(1).b = true
print bits(0).b; bits(1).b; bits(2).b; sizeof(ONEBIT)

dim as FULL w
w.a = -1 : w.a -= 1
print w.a

' What follows a boolean uses the unit that both share; a number that is not 0 is true.
type WIDE
    count : 31 as uinteger
    set : 1 as boolean
    rest : 3 as ubyte
end type
dim as WIDE u
dim as double half = 0.5
u.rest = 5 : u.set = half : u.count = -1
print u.count; u.set; u.rest
