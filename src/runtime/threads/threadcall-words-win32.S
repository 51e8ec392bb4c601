// void zq_hCallWords(void *proc, const uint64_t *words, uint64_t count), count at least 4
        .intel_syntax noprefix
        .text
#ifdef __x86_64__
        .globl  zq_hCallWords
        .seh_proc zq_hCallWords
zq_hCallWords:
        push    rbp
        .seh_pushreg rbp
        push    rsi
        .seh_pushreg rsi
        push    rdi
        .seh_pushreg rdi
        mov     rbp, rsp
        .seh_setframe rbp, 0
        .seh_endprologue
        mov     r10, rcx
        mov     rsi, rdx
        mov     rcx, r8
        lea     rax, [r8 * 8 + 15]
        and     rax, -16
        sub     rsp, rax
        and     rsp, -16
        mov     rdi, rsp
        rep movsq
        mov     rcx, [rsp]
        mov     rdx, [rsp + 8]
        mov     r8, [rsp + 16]
        mov     r9, [rsp + 24]
        movq    xmm0, rcx
        movq    xmm1, rdx
        movq    xmm2, r8
        movq    xmm3, r9
        call    r10
        mov     rsp, rbp
        pop     rdi
        pop     rsi
        pop     rbp
        ret
        .seh_endproc
#endif
