# Structures of every size travel between C and the dialect, as arguments and as results.
. "$ROOT/tests/driver/expect.bash"

cat >lib.c <<'C'
typedef struct { int a[3]; float b; } MIXED;
typedef struct { double d; struct { int i; float f; } s; } NESTED;
typedef struct __attribute__((packed)) { char c; int i; } PACKED;
typedef union { char c[3]; short s; } OVERLAID;
typedef struct __attribute__((packed)) { int i; struct { __SIZE_TYPE__ bits : 3; } s; } PADDED;
#pragma pack(1)
typedef struct { short a; union { struct { char text[4]; unsigned bits : 32; }; }; } INNERBITS;
#pragma pack()
typedef struct { float x, y, z; } FLOATS;
typedef struct { signed char a, b, c; } BYTES;
typedef struct { char c[8]; } TEXT;
typedef struct { long long a, b, c; } LARGE;
MIXED mixed(int n) { return (MIXED){ { n, n + 1, n + 2 }, n + .5f }; }
NESTED nested(int n) { return (NESTED){ n, { n + 1, n + .5f } }; }
PACKED packed(int n) { return (PACKED){ n, n + 1 }; }
OVERLAID overlaid(int n) { return (OVERLAID){ { n, n + 1, n + 2 } }; }
FLOATS floats(int n) { return (FLOATS){ n, n + 1, n + 2 }; }
BYTES bytes(int n) { return (BYTES){ n, n + 1, n + 2 }; }
TEXT text(int n) { return (TEXT){ { 'a', 'b', 'c', '0' + n } }; }
LARGE large(int n) { return (LARGE){ n, n + 1, n + 2 }; }
int innerbits(INNERBITS v, int n) { return v.bits + n; }
PADDED padded(PADDED (*f)(PADDED, double), PADDED p, double d) { return f(p, d + 1); }
#ifdef __i386__
#define FAST __attribute__((fastcall))
#define THIS __attribute__((thiscall))
#else
#define FAST
#define THIS
#endif
FAST double fast(int a, long long b, signed char c, int d, FLOATS f) { return a + 10 * b + 100 * c + 1000 * d + f.x; }
FAST LARGE fastlarge(int a, FLOATS f, int b, int c) { return (LARGE){ a, b + 10 * f.z, c }; }
FAST int fastbytes(BYTES b, int c, int d) { return b.c + 10 * c + 100 * d; }
FAST int fastback(BYTES b, int c, int d);
int callback(BYTES b) { return fastback(b, 1, 2); }
typedef struct { struct { float x; } inner; } ONESINGLE;
typedef struct { double x[1]; } ONEDOUBLE;
typedef union { float x; } UNIONSINGLE;
FAST int fastreals(ONESINGLE s, int a, ONEDOUBLE d, int b, int c) { return s.inner.x + 10 * a + 100 * d.x[0] + 1000 * b + 10000 * c; }
FAST int fastrealsback(ONESINGLE s, int a, ONEDOUBLE d, int b, int c);
int callreals(ONESINGLE s, ONEDOUBLE d) { return fastrealsback(s, 2, d, 4, 5); }
FAST int fastunion(UNIONSINGLE u, int a, int b) { return u.x + 10 * a + 100 * b; }
THIS int thisreal(ONEDOUBLE d, int a) { return d.x[0] + 10 * a; }
THIS LARGE thislarge(int *a, double b, int c) { return (LARGE){ *a, b, c }; }
THIS int thisint(FLOATS f, int a) { return f.x + a; }
int sum(MIXED m, NESTED n, PACKED p, OVERLAID o, FLOATS f, BYTES b, TEXT t, LARGE l) {
    return m.a[2] + n.s.i + p.i + o.c[2] + f.z + b.c + (t.c[3] - '0') + l.c;
}
C
cat >main.bas <<'BAS'
extern "c"
type MIXED
    a(0 to 2) as long
    b as single
end type
type INNER
    i as long
    f as single
end type
type NESTED
    d as double
    s as INNER
end type
type PACKED field = 1
    c as byte
    i as long
end type
union OVERLAID
    c(0 to 2) as byte
    s as short
end union
type BITS
    bits : 3 as uinteger
end type
type PADDED field = 1
    i as long
    s as BITS
end type
type INNERBITS field = 1
    a as short
    union
        type
            text(0 to 3) as byte
            bits : 32 as ulong
        end type
    end union
end type
type FLOATS
    as single x, y, z
end type
type BYTES
    as byte a, b, c
end type
type TEXT
    c as zstring * 8
end type
type LARGE
    as longint a, b, c
end type
declare function mixed_ alias "mixed" (byval n as long) as MIXED
declare function nested_ alias "nested" (byval n as long) as NESTED
declare function packed_ alias "packed" (byval n as long) as PACKED
declare function overlaid_ alias "overlaid" (byval n as long) as OVERLAID
declare function floats_ alias "floats" (byval n as long) as FLOATS
declare function bytes_ alias "bytes" (byval n as long) as BYTES
declare function text_ alias "text" (byval n as long) as TEXT
declare function large_ alias "large" (byval n as long) as LARGE
function add(byval p as PADDED, byval d as double) as PADDED
    p.i += d : p.s.bits += d
    return p
end function
declare function padded_ alias "padded" (byval f as typeof(@add), byval p as PADDED, byval d as double) as PADDED
declare function innerbits_ alias "innerbits" (byval v as INNERBITS, byval n as long) as long
declare function fast __fastcall (byval a as long, byval b as longint, byval c as byte, byval d as long, byval f as FLOATS) as double
declare function fastlarge __fastcall (byval a as long, byval f as FLOATS, byval b as long, byval c as long) as LARGE
declare function fastbytes __fastcall (byval b as BYTES, byval c as long, byval d as long) as long
declare function callback(byval b as BYTES) as long
function fastback __fastcall (byval b as BYTES, byval c as long, byval d as long) as long
    return b.c + 10 * c + 100 * d
end function
type INNERSINGLE
    x as single
end type
type ONESINGLE
    inner as INNERSINGLE
end type
type ONEDOUBLE
    x(0 to 0) as double
end type
union UNIONSINGLE
    x as single
end union
declare function fastreals __fastcall (byval s as ONESINGLE, byval a as long, byval d as ONEDOUBLE, byval b as long, byval c as long) as long
function fastrealsback __fastcall (byval s as ONESINGLE, byval a as long, byval d as ONEDOUBLE, byval b as long, byval c as long) as long
    return s.inner.x + 10 * a + 100 * d.x(0) + 1000 * b + 10000 * c
end function
declare function callreals(byval s as ONESINGLE, byval d as ONEDOUBLE) as long
declare function fastunion __fastcall (byval u as UNIONSINGLE, byval a as long, byval b as long) as long
declare function thisreal __thiscall (byval d as ONEDOUBLE, byval a as long) as long
declare function thislarge __thiscall (byref a as long, byval b as double, byval c as long) as LARGE
declare function thisint __thiscall (byval f as FLOATS, byval a as long) as long
declare function sum(byval m as MIXED, byval n as NESTED, byval p as PACKED, byval o as OVERLAID, _
                     byval f as FLOATS, byval b as BYTES, byval t as TEXT, byval l as LARGE) as long
end extern
dim m as MIXED = mixed_(1), n as NESTED = nested_(2), p as PACKED = packed_(3), o as OVERLAID = overlaid_(4)
dim f as FLOATS = floats_(5), b as BYTES = bytes_(6), t as TEXT = text_(7), l as LARGE = large_(8)
print m.a(0); m.a(2); m.b; n.d; n.s.i; n.s.f; p.c; p.i; o.c(0); o.c(2); f.x; f.z; b.a; b.c; " "; t.c; l.a; l.c
print sum(m, n, p, o, f, b, t, l); sum(mixed_(1), nested_(2), packed_(3), overlaid_(4), floats_(5), bytes_(6), text_(7), large_(8))
print fast(1, 2, -3, 4, floats_(5)); fastbytes(b, 1, 2); callback(b)
dim k as long = 6
l = fastlarge(1, f, 3, 4)
print l.a; l.b; l.c; thislarge(k, 7, 8).c; thislarge(k, 7, 8).a; thisint(f, 100)
dim s as ONESINGLE, d as ONEDOUBLE, u as UNIONSINGLE, h as PADDED, v as INNERBITS
s.inner.x = 1 : d.x(0) = 3 : u.x = 1 : h.i = 6 : v.bits = 7
h = padded_(@add, h, 3)
print h.i; h.s.bits; innerbits_(v, 8); fastreals(s, 2, d, 4, 5); callreals(s, d); fastunion(u, 2, 3); thisreal(d, 1)
BAS
structures() {
    $cc -O2 -c ../lib.c || fail "gcc lib.c"
    for level in 0 2; do
        expect 0 "" -target "$linux" -gen "$generator" -O $level ../main.bas lib.o -x main
        [ "$(launch main)" = " 1 3 1.5 2 3 2.5 3 4 4 6 5 7 6 8 abc7 8 10
 48 48
 3726 218 218
 1 73 4 8 6 105
 10 4 15 54321 54321 321 13" ] || fail "-O $level: $(launch main)"
    done
}
with_each_generator structures
