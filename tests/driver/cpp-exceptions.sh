# With -eunwind, exceptions of C++ pass through procedures, and their callers get their registers back.
. "$ROOT/tests/driver/expect.bash"

cat > middle.bas <<'BAS'
extern "C"
declare function thrower(byval n as long) as long
function middle(byval n as long) as long
    dim as long a(0 to 3) = { n, n * 2, n * 3, n * 5 }, sum
    for i as long = 0 to 3
        sum += (a(i) + 1) * (a(3 - i) + thrower(i)) + (a(i) xor a(3 - i)) * (sum + a(i) + thrower(i))
    next
    return sum
end function
sub changer(byval n as long)
    #ifdef __ZQ_X86__
    asm
        xor ebx, ebx
        xor esi, esi
        xor edi, edi
    end asm
    #endif
    #if defined(__ZQ_X86__) and defined(__ZQ_64BIT__)
    asm
        xor r12, r12
        xor r13, r13
        xor r14, r14
        xor r15, r15
    end asm
    #endif
    thrower(n)
end sub
end extern
BAS
cat > main.cpp <<'CPP'
#include <cstdio>
extern "C" int middle(int n);
extern "C" void changer(int n);
extern "C" int thrower(int n) { if( n == 2 ) throw 40; return n; }
int main(int one, char **) {
    int x = one * 3, y = one * 5, z = one * 7, sum = 0;
    for( int i = 0; i < 3; i++ ) {
        try { sum += middle(i); } catch( int thrown ) { sum += thrown + x * y * z; }
        try { changer(2); } catch( int thrown ) { sum -= thrown; }
        x += 1, y += 2, z += 3;
    }
    std::printf("%d %d %d %d\n", sum, x, y, z);
}
CPP
catches() {
    expect 0 "" -target "$linux" -gen "$generator" -eunwind -c ../middle.bas -o middle.o
    $cxx -O2 -no-pie ../main.cpp middle.o -o main || fail "g++ main.cpp"
    [ "$(launch main)" = "970 6 11 16" ] || fail "$(launch main)"
}
with_each_generator catches
