# Procedures in EXTERN "c++" link with what g++ compiles: names, types and methods agree.
. "$ROOT/tests/driver/expect.bash"

cat > lib.cpp <<'CPP'
int f(int *a, const double &b, int *c) { return int(b * 2) + (a == c); }
namespace N {
    struct T { int x; int g(int a) const; };
    int T::g(int a) const { return a * 2 + x; }
    void set(T &a, const T *const *b) { a.x = (*b)->x + 1; }
}
struct Parent { virtual ~Parent(); virtual int twice(); int n; };
int finish(Parent *p) { int n = p->twice(); delete p; return n; }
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
type Parent extends object
    n as long
    declare virtual destructor()
    declare virtual function twice() as long
end type
declare function finish alias "finish" (byval p as Parent ptr) as long
end extern
type Child extends Parent
    s as string
end type
destructor Parent()
    print "destroyed"; n
end destructor
function Parent.twice() as long
    return n * 2
end function
dim as long l
dim as N.T v = (5)
dim as const N.T const ptr p = @v
print f(@l, 1.5, @l); v.g(3)
N.set(v, @p)
print v.x
dim d as Child ptr = new Child
d->n = 4 : d->s = "freed"
print finish(d)
BAS
linkage() {
    g++ -m"$bits" -c -fno-exceptions ../lib.cpp || fail "g++ lib.cpp"
    expect 0 "" -target "$linux" -gen "$generator" ../main.bas lib.o -x main
    [ "$(./main)" = " 4 11
 6
destroyed 4
 8" ] || fail "$(./main)"
}
with_each_generator linkage
