// zq_ErrorSetHandler saves the frame that calls it, so that an error in a procedure further in can
// come back to it: stack pointer, frame pointer, then the registers that a callee preserves.
#if defined __x86_64__ || defined __i386__
        .intel_syntax noprefix
#endif
        .text

        .globl  zq_ErrorSetHandler
        .hidden zq_ErrorSetHandler
        .type   zq_ErrorSetHandler, %function
        .hidden zq_hErrorSetFrame
        .globl  zq_hErrorJump
        .hidden zq_hErrorJump
        .type   zq_hErrorJump, %function

#ifdef __x86_64__
// void *zq_ErrorSetHandler(void *address)
zq_ErrorSetHandler:
        lea     rax, [rsp + 8]
        push    r15
        push    r14
        push    r13
        push    r12
        push    rbx
        push    rbp
        push    rax
        mov     rsi, rsp
        mov     edx, 56
        call    zq_hErrorSetFrame
        add     rsp, 56
        ret

// void zq_hErrorJump(const ZQFRAME *frame, void *address)
zq_hErrorJump:
        mov     rbp, [rdi + 8]
        mov     rbx, [rdi + 16]
        mov     r12, [rdi + 24]
        mov     r13, [rdi + 32]
        mov     r14, [rdi + 40]
        mov     r15, [rdi + 48]
        mov     rsp, [rdi]
        jmp     rsi
#elif defined __i386__
zq_ErrorSetHandler:
        mov     ecx, [esp + 4]
        lea     eax, [esp + 4]
        push    edi
        push    esi
        push    ebx
        push    ebp
        push    eax
        mov     eax, esp
        sub     esp, 12
        push    20
        push    eax
        push    ecx
        call    zq_hErrorSetFrame
        add     esp, 44
        ret

zq_hErrorJump:
        mov     ecx, [esp + 4]
        mov     eax, [esp + 8]
        mov     ebp, [ecx + 4]
        mov     ebx, [ecx + 8]
        mov     esi, [ecx + 12]
        mov     edi, [ecx + 16]
        mov     esp, [ecx]
        jmp     eax
#elif defined __aarch64__
        .set    FRAME, 160

// Saves or loads what calls leave as it was.
        .macro  preserved pair, frame
        \pair   x19, x20, [\frame, 16]
        \pair   x21, x22, [\frame, 32]
        \pair   x23, x24, [\frame, 48]
        \pair   x25, x26, [\frame, 64]
        \pair   x27, x28, [\frame, 80]
        \pair   d8, d9, [\frame, 96]
        \pair   d10, d11, [\frame, 112]
        \pair   d12, d13, [\frame, 128]
        \pair   d14, d15, [\frame, 144]
        .endm

zq_ErrorSetHandler:
        stp     x29, x30, [sp, -16]!
        add     x9, sp, 16
        sub     sp, sp, FRAME
        stp     x9, x29, [sp]
        preserved stp, sp
        mov     x1, sp
        mov     w2, FRAME
        bl      zq_hErrorSetFrame
        add     sp, sp, FRAME
        ldp     x29, x30, [sp], 16
        ret

zq_hErrorJump:
        ldp     x9, x29, [x0]
        preserved ldp, x0
        mov     sp, x9
        br      x1
#elif defined __arm__
        .syntax unified
        .arm
        .set    FRAME, 104

zq_ErrorSetHandler:
        push    {r3, lr}                // r3 keeps the stack aligned
        add     r12, sp, #8
        sub     sp, sp, #FRAME
        str     r12, [sp]
        str     r11, [sp, #4]
        add     r12, sp, #8
        stm     r12, {r4-r10}
        add     r12, sp, #40
        vstm    r12, {d8-d15}
        mov     r1, sp
        mov     r2, #FRAME
        bl      zq_hErrorSetFrame
        add     sp, sp, #FRAME
        pop     {r3, pc}

zq_hErrorJump:
        ldr     r11, [r0, #4]
        add     r12, r0, #8
        ldm     r12, {r4-r10}
        add     r12, r0, #40
        vldm    r12, {d8-d15}
        ldr     sp, [r0]
        bx      r1
#elif defined __powerpc64__
        .set    LINKAGE, 32             // belongs to the procedures that are called
        .set    RETURN, 16              // in there: where they keep the address to return to
        .set    CONDITIONS, 16
        .set    INTEGERS, CONDITIONS + 8
        .set    REALS, INTEGERS + 8 * 18
        .set    VECTORS, REALS + 8 * 18
        .set    FRAME, VECTORS + 16 * 12
        .set    PUSHED, LINKAGE + FRAME + 8     // a multiple of 16

// Saves or loads r14-r31, f14-f31 and v20-v31, which these instructions call 52 to 63. r31 is a frame pointer
// only at times, so it stands with the others.
        .macro  preserved integer, real, vector, frame
        .irp    n, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31
        \integer \n, INTEGERS + 8 * (\n - 14)(\frame)
        \real   \n, REALS + 8 * (\n - 14)(\frame)
        .endr
        .irp    n, 52, 53, 54, 55, 56, 57, 58, 59, 60, 61, 62, 63
        li      0, VECTORS + 16 * (\n - 52)
        \vector \n, \frame, 0
        .endr
        .endm

zq_ErrorSetHandler:
        mflr    0
        std     0, RETURN(1)
        mr      6, 1
        stdu    1, -PUSHED(1)
        addi    4, 1, LINKAGE
        std     6, 0(4)
        li      0, 0
        std     0, 8(4)
        mfcr    0
        std     0, CONDITIONS(4)
        preserved std, stfd, stxvd2x, 4
        li      5, FRAME
        bl      zq_hErrorSetFrame
        nop
        addi    1, 1, PUSHED
        ld      0, RETURN(1)
        mtlr    0
        blr

zq_hErrorJump:
        ld      0, CONDITIONS(3)
        mtcr    0
        preserved ld, lfd, lxvd2x, 3
        ld      1, 0(3)
        mtctr   4
        bctr
#endif

        .section .note.GNU-stack, "", %progbits
