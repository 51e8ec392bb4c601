' zqc: -w none
' Reals that no integer type holds give the same numbers everywhere, whether the compiler, the optimiser or the
' program converts them: the lowest LONG for the types up to it, the lowest LONGINT for the others.
#macro row(x)
    print cbyte(x); cubyte(x); cshort(x); cushort(x); clng(x); culng(x); clngint(x); culngint(x); " "; cbool(x)
#endmacro
#macro all(x)
    print #x
    row(x)
    scope
        dim as double known = x
        row(known)
    end scope
    scope
        dim as double unknown = x + val("0")
        row(unknown)
    end scope
    scope
        dim as single unknown = x + val("0")
        row(unknown)
    end scope
#endmacro
all(70000.5)
all(-70000.5)
all(2147483647.5)
all(-2147483648.5)
all(-2147483649.0)
all(3e9)
all(-1e10)
all(1e19)
all(-1e19)
all(18446744073709551616.0)
all(1e30)
all(-1e30)
all(0/0.0)

' The same where the conversion isn't written, and where the number goes on as another type.
dim as double big = val("3e9")
dim as long n = culng(big), count = 1
dim as ulong u = clng(big)
n += 1
count += big
print n; u; count; hex(clng(big)); " "; 7 mod clng(big); 1 shl clng(big)
for i as long = big to 2
    count = i
    exit for
next
print count
dim as longint read1, read2
read read1, read2
print read1; read2
data 1e30, -1.5e30
