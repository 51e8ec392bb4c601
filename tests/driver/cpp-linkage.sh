# Procedures in EXTERN "c++" link with what g++ compiles: names, types and methods agree.
. "$ROOT/tests/driver/expect.bash"

cat > lib.cpp <<'CPP'
int f(int *a, const double &b, int *c) { return int(b * 2) + (a == c); }
namespace N {
    struct T { int x; int g(int a) const; };
    int T::g(int a) const { return a * 2 + x; }
    void set(T &a, const T *const *b) { a.x = (*b)->x + 1; }
}
CPP
cat > main.bas <<'BAS'
extern "c++"
declare function f alias "f" (byval a as long ptr, byref b as const double, byval c as long ptr) as long
namespace N alias "N"
    type T alias "T"
        x as long
        declare const function g alias "g" (byval a as long) as long
    end type
    declare sub set alias "set" (byref a as T, byval b as const T const ptr ptr)
end namespace
end extern
dim as long l
dim as N.T v = (5)
dim as const N.T const ptr p = @v
print f(@l, 1.5, @l); v.g(3)
N.set(v, @p)
print v.x
BAS
linkage() {
    g++ -m"$bits" -c -fno-exceptions ../lib.cpp || fail "g++ lib.cpp"
    expect 0 "" -target "$linux" -gen "$generator" ../main.bas lib.o -x main
    [ "$(./main)" = " 4 11
 6" ] || fail "$(./main)"
}
with_each_generator linkage
