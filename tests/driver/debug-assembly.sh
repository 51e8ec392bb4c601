# targets: linux-x86_64 linux-x86
# ASM blocks hold more than code, and may leave another section open. With -g lines are recorded only where code is, and
# debuggers stop there.
. "$ROOT/tests/driver/expect.bash"

cat >blocks.bas <<'END'
#ifdef __ZQ_64BIT__
    #define number place[rip]
#else
    #define number [place]
#endif
function increased naked cdecl() as long
    asm
        inc dword ptr number
        .balign 8
        mov eax, number
        ret
        .data
place:  .long 70
    end asm
end function
function opened() as long
    asm .section .data
    asm .long 5
    return 1
end function
dim total as long
asm
    .macro increase what:vararg
    inc dword ptr \what
    .endm
    .data
    .long 5
    .text; .rept 2
    increase number
    .endr
    .if 0
    increase number
    .endif
end asm
total = increased() + opened()
goto shown
shown:
print total
asm
    .macro outside; away; .endm
    .macro away; .data; .endm
    .irp name, data; .macro to\name; .data; .endm; .endr
end asm
total = 1
asm
    .set here, 5; .equ there, 6
    nop
    .Space 1, 0x90
    nop
    jmp 1f
    .string "; .data"; .ascii "" /* ; .data */
    .float 1.5; .double 2; .zero 4; .asciz ""
1:  nop
    outside
    .long 5
end asm
total = 2
#ifndef __ZQ_DEBUG__ ' only the assembler knows this macro
asm todata
total = 3
#endif
END

assembled() {
    [[ $generator == gas* ]] || return 0
    local debug line
    for debug in "" -g; do
        expect 0 "" -target $linux -gen $generator $debug ../blocks.bas -x blocks
        [ "$(launch blocks)" = " 74" ] || fail "$(launch blocks)"
    done
    expect 0 "" -target $windows -gen $generator -g -c ../blocks.bas -o blocks.o
    for line in 8 10 19 23 35 36 38 44 47 49 50 53 57; do
        found=$(gdb -nx -batch -ex "info line blocks.bas:$line" blocks 2>&1)
        [[ $found == *"Line $line of"*"starts at address"*"and ends at"* ]] || fail "gdb: $found"
    done
}
with_each_generator assembled
