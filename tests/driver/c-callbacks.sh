# C calls procedures of the dialect: variadic ones, and one whose assembly changes the registers that C relies on.
. "$ROOT/tests/driver/expect.bash"

cat >lib.c <<'C'
#include <stdlib.h>
int collect(int count, ...);
int collections(void) {
    return collect(4, 1, 2.5, 3, 4.5) + collect(24, 1, 1., 2, 2., 3, 3., 4, 4., 5, 5., 6, 6., 7, 7., 8, 8., 9, 9., 10, 10., 11, 11., 12, 12.);
}
int sort(int *a, int n, int (*compare)(const void *, const void *)) {
    int u = n * 3, v = n * 5, w = n * 7, x = n * 11, y = n * 13, sum = 0;
    for( int i = 0; i < n; i++ ) {
        sum += compare(&a[i], &a[(i + 1) % n]);
        u += i; v ^= u; w += v; x ^= w; y += x;
    }
    qsort(a, n, sizeof *a, compare);
    return sum + u + v + w + x + y;
}
C
cat >main.bas <<'BAS'
extern "c"
declare function collections() as long
declare function sort(byval a as long ptr, byval n as long, byval compare as function(byval a as long ptr, byval b as long ptr) as long) as long
declare function vsprintf(byval buffer as zstring ptr, byval form as zstring ptr, byval list as cva_list) as long
function collect(byval count as long, ...) as long
    dim as cva_list list, again
    dim as double sum
    cva_start(list, count)
    cva_copy(again, list)
    for i as long = 1 to count \ 2
        sum += cva_arg(list, long)
        sum += cva_arg(list, double)
    next
    dim text as zstring * 100
    vsprintf(text, "%d %g %d %g", again)
    print text
    cva_end(again)
    cva_end(list)
    return sum
end function
function compare(byval a as long ptr, byval b as long ptr) as long
#if defined(__ZQ_X86__) and defined(__ZQ_64BIT__)
    asm
        mov ebx, 1
        mov r12d, 2
        mov r13d, 3
        mov r14d, 4
        mov r15d, 5
    end asm
#elseif defined(__ZQ_X86__)
    asm mov ebx, 1
#endif
#ifdef __ZQ_X86__
    asm
        mov esi, 6
        mov edi, 7
    end asm
#endif
    return *a - *b
end function
end extern
print collections()
dim a(0 to 6) as long = {5, 3, 9, 1, 7, 2, 8}
print sort(@a(0), 7, @compare); a(0); a(1); a(5); a(6)
BAS
callbacks() {
    $cc -O2 -c ../lib.c -o "$target.o" || fail "$cc"
    expect 0 "" -target "$target" -gen "$generator" ../main.bas "$target.o" -x main.exe
    [ "$(launch main.exe)" = "1 2.5 3 4.5
1 1 2 2
 167
 2590 1 2 8 9" ] || fail "$target: $(launch main.exe)"
}
with_each_target callbacks
