' leaks: nobody keeps what NEW made
' Values wait in registers while NEW may or may not call a constructor.
type box
    as longint value
    declare constructor(byval v as longint)
end type
constructor box(byval v as longint)
    this.value = v * 3 - v
end constructor
dim shared as longint a(0 to 7)
for n as long = 0 to 7
    a(n) = n * 5000000000
next
dim as long i = 1, j = 2, k = 3
dim as double d = 1.5
dim as longint x = 7
print (a(i) + x) * (new box(a(j)))->value - (a(k) xor x)
print d * 2 + (new box(4))->value * d - (new double(2.5))[0]
print (a(i) - x) + iif(a(j) > a(i), (new box(x))->value, (new box(-x))->value) * (a(k) + 1)
print i * 3 + *(new long(k)) * (i + j * *(new long(i + 2)))
dim as long ptr p = new long[3]
p[1] = 4
print (a(i) + x) * p[1]
