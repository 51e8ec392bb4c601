' Every size that a LONGINT can shrink to, and reals on the way back.
sub show(byval x as longint)
    print cbyte(x); cubyte(x); cshort(x); cushort(x); clng(x); culng(x); culngint(x)
end sub
show(40000)
show(3000000000)
show(-1)

dim as double half(0 to 3) = {0.5, 1.5, 2.5, -2.5}
for n as long = 0 to 3
    print clng(half(n)); clngint(half(n)); cbyte(half(n)); cushort(abs(half(n)));
next
print
dim as double big = 13835058055282163712.0
print culngint(big) = &hC000000000000000ull; cdbl(culngint(big)) = big; csng(culngint(big)) = big

' One element of three changes.
dim as boolean flags(0 to 2)
dim as double d = 0.5
dim as long i = 1
flags(i) = d
print flags(0); " "; flags(1); " "; flags(2)
dim as boolean b = flags(i)
dim as single s = b
dim as longint l = b
print s; l; cbyte(b); cubyte(b)
