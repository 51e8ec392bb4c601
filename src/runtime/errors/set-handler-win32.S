// zq_ErrorSetHandler saves the frame that calls it, so that an error in a procedure further in can
// come back to it: stack pointer, frame pointer, then the registers that a callee preserves, on
// 64-bit Windows vector registers among them.
        .intel_syntax noprefix
        .text

#ifdef __x86_64__
        .set    FRAME_XMM, 80
        .set    SHADOW, 32
        .set    ROOM, SHADOW + FRAME_XMM + 10 * 16 + 8

// void *zq_ErrorSetHandler(void *address)
        .globl  zq_ErrorSetHandler
        .seh_proc zq_ErrorSetHandler
zq_ErrorSetHandler:
        lea     rax, [rsp + 8]
        sub     rsp, ROOM
        .seh_stackalloc ROOM
        .seh_endprologue
        mov     [rsp + SHADOW], rax
        mov     [rsp + SHADOW + 8], rbp
        mov     [rsp + SHADOW + 16], rbx
        mov     [rsp + SHADOW + 24], r12
        mov     [rsp + SHADOW + 32], r13
        mov     [rsp + SHADOW + 40], r14
        mov     [rsp + SHADOW + 48], r15
        mov     [rsp + SHADOW + 56], rdi
        mov     [rsp + SHADOW + 64], rsi
        lea     rdx, [rsp + SHADOW]
        mov     r8d, FRAME_XMM + 10 * 16
        movups  [rdx + FRAME_XMM], xmm6
        movups  [rdx + FRAME_XMM + 16], xmm7
        movups  [rdx + FRAME_XMM + 32], xmm8
        movups  [rdx + FRAME_XMM + 48], xmm9
        movups  [rdx + FRAME_XMM + 64], xmm10
        movups  [rdx + FRAME_XMM + 80], xmm11
        movups  [rdx + FRAME_XMM + 96], xmm12
        movups  [rdx + FRAME_XMM + 112], xmm13
        movups  [rdx + FRAME_XMM + 128], xmm14
        movups  [rdx + FRAME_XMM + 144], xmm15
        call    zq_hErrorSetFrame
        add     rsp, ROOM
        ret
        .seh_endproc

// void zq_hErrorJump(const ZQFRAME *frame, void *address)
        .globl  zq_hErrorJump
zq_hErrorJump:
        mov     rbp, [rcx + 8]
        mov     rbx, [rcx + 16]
        mov     r12, [rcx + 24]
        mov     r13, [rcx + 32]
        mov     r14, [rcx + 40]
        mov     r15, [rcx + 48]
        mov     rdi, [rcx + 56]
        mov     rsi, [rcx + 64]
        movups  xmm6, [rcx + FRAME_XMM]
        movups  xmm7, [rcx + FRAME_XMM + 16]
        movups  xmm8, [rcx + FRAME_XMM + 32]
        movups  xmm9, [rcx + FRAME_XMM + 48]
        movups  xmm10, [rcx + FRAME_XMM + 64]
        movups  xmm11, [rcx + FRAME_XMM + 80]
        movups  xmm12, [rcx + FRAME_XMM + 96]
        movups  xmm13, [rcx + FRAME_XMM + 112]
        movups  xmm14, [rcx + FRAME_XMM + 128]
        movups  xmm15, [rcx + FRAME_XMM + 144]
        mov     rsp, [rcx]
        jmp     rdx
#else
        .globl  "_zq_ErrorSetHandler@4"
"_zq_ErrorSetHandler@4":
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
        call    _zq_hErrorSetFrame
        add     esp, 44
        ret     4

        .globl  _zq_hErrorJump
_zq_hErrorJump:
        mov     ecx, [esp + 4]
        mov     eax, [esp + 8]
        mov     ebp, [ecx + 4]
        mov     ebx, [ecx + 8]
        mov     esi, [ecx + 12]
        mov     edi, [ecx + 16]
        mov     esp, [ecx]
        jmp     eax
#endif
