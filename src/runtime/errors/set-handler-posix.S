// zq_ErrorSetHandler saves the frame that calls it, so that an error in a procedure further in can
// come back to it: stack pointer, frame pointer, then the registers that a callee preserves.
        .intel_syntax noprefix
        .text

        .globl  zq_ErrorSetHandler
        .hidden zq_ErrorSetHandler
        .type   zq_ErrorSetHandler, @function
        .hidden zq_hErrorSetFrame
        .globl  zq_hErrorJump
        .hidden zq_hErrorJump
        .type   zq_hErrorJump, @function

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
#else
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
#endif

        .section .note.GNU-stack, "", @progbits
