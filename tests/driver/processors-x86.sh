# targets: linux-x86
# Older processors lack instructions for compares of reals and for single bytes: -gen gas does without.
. "$ROOT/tests/driver/expect.bash"
linux=linux-x86

for name in longint-under-pressure conversions-of-longint reals-beyond-integers reals-edges qb-bytes; do
    source=$ROOT/tests/programs/$name
    read -ra options <<<"$(sed -n "s/^' zqc: //p" "$source.bas")"
    for arch in 386 486 586; do
        expect 0 "" -target linux-x86 -arch $arch "${options[@]}" "$source.bas" -x program
        launch program | diff "$source.out" - || fail "$name, -arch $arch"
    done
done

# What assembly leaves on the stack does not reach the caller: its registers come back.
cat >untidy.bas <<'END'
function untidy(byval n as long) as long
    dim as long i = n, j = n * 2
    asm push dword ptr [i]
    asm push dword ptr [j]
    return (i * j + i) \ (j - i) + (i - j) * (i + j)
end function
dim as long sum
for i as long = 1 to 5
    sum += untidy(i) * i
next
print sum
END
expect 0 "" -target linux-x86 untidy.bas -x program
[ "$(launch program)" = "-550" ] || fail "untidy: $(launch program)"

# Pointers lead to any address, also where gcc would rather align its loops.
cat >unaligned.bas <<'END'
sub grow(p as single ptr, count as long)
    for i as long = 0 to count - 1
        p[i] = p[i] * 1.5 + 1
    next
end sub
dim as ubyte ptr memory = callocate(1000)
for offset as long = 0 to 3
    grow(cast(single ptr, memory + offset), 100)
next
deallocate(memory)
END
expect 0 "" -target linux-x86 -gen gcc -O 3 -arch pentium4 unaligned.bas -x program
launch program || fail "a loop over unaligned numbers"
