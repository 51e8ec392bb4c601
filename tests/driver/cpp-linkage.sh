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

struct Place { Place *self; int n; Place(int n); Place(const Place &); ~Place(); Place next(int by); };
Place::Place(int n) : self(this), n(n) {}
Place::Place(const Place &p) : self(this), n(p.n) {}
Place::~Place() { if( self != this ) __builtin_abort(); }
Place Place::next(int by) { return Place(n + by); }
Place place(int n, double d) { return Place(n + int(d)); }
Place ours(int n, double d);
int total(Place (*f)(int, double)) {
    int sum = 0;
    for( int i = 0; i < 100; i++ ) sum += f(i, 1.5).n + ours(i, 1).next(i).n;
    return sum;
}

struct Box {
    int n;
    Box(int n);
    ~Box();
    static void *operator new(__SIZE_TYPE__, void *place) { return place; }
    __attribute__((noinline)) static void operator delete(void *place) { *(int *)place = 1; }
};
int fill(void *place) {
    Box *box = new(place) Box(6);
    int n = box->n;
    delete box;
    return n;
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
type Parent extends object
    n as long
    declare virtual destructor()
    declare virtual function twice() as long
end type
declare function finish alias "finish" (byval p as Parent ptr) as long
type Place alias "Place"
    self as Place ptr
    n as long
    declare constructor(byval a as long)
    declare constructor(byref p as const Place)
    declare destructor()
    declare function next_ alias "next" (byval by as long) as Place
end type
declare function place_ alias "place" (byval a as long, byval b as double) as Place
declare function total alias "total" (byval f as function(byval a as long, byval b as double) as Place) as long
function ours alias "ours" (byval a as long, byval b as double) as Place
    return Place(a + int(b))
end function
type Box alias "Box"
    n as long
    declare constructor(byval a as long)
    declare destructor()
end type
declare function fill alias "fill" (byval place as any ptr) as long
end extern
constructor Box(byval a as long)
    n = a * 7
    print "full";
end constructor
destructor Box()
    print "empty";
end destructor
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

' Objects come back to where their callers want them.
sub places()
    dim sum as long
    for i as long = 1 to 100
        dim p as Place = place_(i, 1.5)
        sum += p.next_(2).n + place_(i, 0).n + ours(1, i).n
    next
    print sum; total(@place_); total(@ours)
end sub
places()
print fill(@l); l
BAS
linkage() {
    $cxx -O2 -c -fno-exceptions ../lib.cpp || fail "$cxx lib.cpp"
    expect 0 "" -target "$linux" -gen "$generator" "$@" ../main.bas lib.o -x main
    [ "$(launch main)" = " 4 11
 6
destroyed 4
 8
 15550 15050 15050
fullempty 42 1" ] || fail "$(launch main)"
}
with_each_generator linkage
with_each_arm_target linkage -O 2
