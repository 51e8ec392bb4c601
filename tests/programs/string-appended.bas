' A text that grows by several pieces is appended to in place, whatever the pieces read.
dim shared as string g
function change(s as string) as string
    g = "[" & s & "]"
    return "f"
end function
sub add(byref t as string, u as string)
    t = t & u & u
    g = g & u & "." & t
end sub
dim as string s = "s", a = "a"
dim as integer n = 5
s = s & a & n : print s
s = s & s & "x" : print s
s = s & a & s & a : print s
s = a & s & a : print s
s = s & (a & n) & left(s, 2) : print s
g = "g" : g = g & "1" & change(g) & "2" : print g
g = "g" : g = g & change(g) & g : print g
g = "g" : add g, a : print g
g = "g" : add a, g : print g; " "; a
dim shared as integer i
function after(s as string) as string
    g += s
    i += 1
    return s
end function
dim as string e(0 to 2) = {"e", "f", "g"}
g = "g" : g = g & after("1") & "2" : print g
g = "g" : g = g & "0" & after("1") & s[0] & "2" : print g
g = "g" : g = g & after("1") & "-" & after("2") : print g
g = "g" : g = g & e(0) & after("1") : print g
i = 0 : e(i) = e(i) & after("1") & "2" : print e(0); " "; e(1)
i = 0 : e(i) = e(i) & e(2) & after("1") & "2" : print e(0); " "; e(1)
dim as const zstring ptr place = strptr(g) : g = g & after("1") & "2" : print place = strptr(g)
function reads(s as string, n as integer) as string
    dim as string own = "(" & s
    return iif(n > 0, own & reads(s, n - 1), own) & ")"
end function
function readsandcalls(s as string) as string
    return reads(s, 0) & after("!")
end function
g = "g" : g = g & e(2) & reads(g, 1) & reads("2", 0) : print g; place = strptr(g)
g = "g" : g = g & reads("1", 0) & readsandcalls("2") : print g
type T
    as string x, y
end type
dim as T r = T()
r.x = "x" : r.x = r.x & r.y & "1" & 2 : r.x = r.x & "3" & r.x & "4" : print r.x
dim as string l(1 to 2) = {"p", "q"}
l(1) = l(1) & l(2) & "r" : l(n - 3) = l(n - 3) & l(1) & "t" : print l(1); l(2)
dim as wstring * 30 w = "w" : w = w & "1" & 2 & w : w = w + wstr("a") + wstr("b") : print w
dim as string * 12 f = "f" : f = f & "1" & 2 : print f
dim as zstring * 12 z = "z" : z = z & "1" & 2 & z : print z
dim as string ptr p = @s : s = "s" : s = s & "1" & *p : *p = *p & "2" & s : print s

' A text that doubles itself may have to move, and is read where it lies then.
dim as string kept(1 to 12), twice
dim as integer wrong
for i as integer = 1 to ubound(kept)
    twice = string(i * 370, 64 + i)
    kept(i) = twice & "!"
    dim as string before = twice
    twice += twice
    wrong -= twice <> before & before
next
print wrong
