# targets: linux-x86_64 linux-x86
# -g: ASM blocks hold more than code. Lines are recorded only where code is, and debuggers stop there.
. "$ROOT/tests/driver/expect.bash"

cat >common.bi <<'END'
#ifdef __ZQ_64BIT__
    #define number place[rip]
#else
    #define number [place]
#endif
END
cat >blocks.bas <<'END'
#include "common.bi"
dim total as long
asm
    .macro increase what:vararg
    inc dword ptr \what
    .endm
    .data
place: .long 70
    .text; .rept 2
    increase number
    .endr
    .if 0
    increase number
    .endif
end asm
asm .data
asm .long 5

asm .text
asm
    mov eax, number
    mov [total], eax
end asm
print total
END
# Only ELF's assembler finds back to a section, so that the program's own code can stand between.
cat >left-open.bas <<'END'
#include "common.bi"
sub showplace()
    dim total as long
    asm mov eax, number
    asm mov [total], eax
    print total
    end
    asm .pushsection .data
    total = 1
    asm .popsection
    asm .data
    asm place: .long 72
end sub
showplace()
END

assembled() {
    [[ $generator == gas* ]] || return 0
    local program line
    for program in blocks left-open; do
        expect 0 "" -target $linux -gen $generator -g ../$program.bas -x $program
        [ "$(launch $program)" = " 72" ] || fail "$program: $(launch $program)"
    done
    expect 0 "" -target $windows -gen $generator -g -c ../blocks.bas -o blocks.o
    for line in 5 21 24; do
        found=$(gdb -nx -batch -ex "info line blocks.bas:$line" blocks 2>&1)
        [[ $found == *"Line $line of"*"starts at address"* ]] || fail "gdb: $found"
    done
}
with_each_generator assembled
