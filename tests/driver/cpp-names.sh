# Procedures, methods and variables that C++ defines are found under the names that g++ gives them.
. "$ROOT/tests/driver/expect.bash"

cat >lib.cpp <<'END'
namespace Geo {
    struct Pair { int a, b; int sum(long extra) const; };
    int Pair::sum(long extra) const { return a + b + int(extra); }
    int both(Pair &x, Pair &y) { return x.a + y.b; }
    int counter = 7;
}
int three(int *x, const double &y, int *z) { return *x + int(y) + *z; }
int apply(int (*f)(int, double), int (*g)(int, double)) { return f(1, 2) + g(3, 4); }
int deep(const int *const *p, const int *q, const int n) { return **p + *q + n; }
int placed(int &(*place)(), const Geo::Pair &x, const Geo::Pair &y) { return place() + x.a + y.b; }
int bytes(unsigned char a, signed char b, const char *c, short d, unsigned short e, long long f, float g, bool h) {
    return a + b + c[0] + d + e + int(f) + int(g) + h;
}
END
g++ -c lib.cpp || fail "g++ lib.cpp"

cat >main.bas <<'END'
extern "c++"
    namespace Geo
        type Pair
            a as long
            b as long
            declare const function sum(byval extra as integer) as long
        end type
        declare function both(byref x as Pair, byref y as Pair) as long
        extern counter as long
    end namespace
    declare function three(byval x as long ptr, byref y as const double, byval z as long ptr) as long
    declare function apply(byval f as function cdecl(byval as long, byval as double) as long, _
                           byval g as function cdecl(byval as long, byval as double) as long) as long
    declare function deep(byval p as const long const ptr ptr, byval q as const long ptr, _
                          byval n as const long) as long
    declare function placed(byval place as function cdecl() byref as long, _
                            byref x as const Geo.Pair, byref y as const Geo.Pair) as long
    declare function bytes(byval a as ubyte, byval b as byte, byval c as const zstring ptr, byval d as short, _
                           byval e as ushort, byval f as longint, byval g as single, byval h as boolean) as long
end extern

function mul cdecl(byval a as long, byval b as double) as long
    return a * b
end function

dim shared n as long = 5
function place cdecl() byref as long
    return n
end function

dim p as Geo.Pair = (1, 2), q as Geo.Pair = (10, 20)
dim m as long ptr = @n
print p.sum(3); Geo.both(p, q); Geo.counter
print three(m, 2.5, m); apply(@mul, @mul); deep(@m, m, 0); placed(@place, p, q); bytes(1, -2, "A", 3, 4, 5, 6, true)
END
expect 0 "" main.bas lib.o
[ "$(./main)" = " 6 21 7
 12 14 10 26 83" ] || fail "$(./main)"
