' targets: linux-aarch64 linux-arm
' ASM lines name variables of all kinds, labels and procedures. Registers that they change are nobody else's.
#ifdef __ZQ_64BIT__
    #define one w1
    #define two w2
#else
    #define one r1
    #define two r2
#endif
type pair
    as long a, b
end type
extern "c"
sub called()
    print "called"
end sub
end extern
dim shared as long number = 5
sub work(byval n as long)
    dim as pair p = (1, 2)
    dim as long times = 3
    asm
        ldr one, n
        ldr two, number
        add one, one, two
        str one, number
        str one, p
    end asm
again:
    asm
        ldr one, times
        subs one, one, #1
        str one, times
        bne again
        bl called
    end asm
    print n; number; p.a; p.b; times
end sub
for i as long = 1 to 2
    work(i * 10)
next
