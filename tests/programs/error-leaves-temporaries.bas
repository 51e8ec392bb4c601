' zqc: -e
' What a statement has made for itself is destroyed when an error leaves it, too.
type Thing
    nm as string
    declare constructor(nm as string)
    declare constructor(other as const Thing)
    declare destructor()
end type
dim shared as integer alive
constructor Thing(nm as string)
    if nm = "bad" then error 5
    this.nm = nm
    alive += 1
end constructor
constructor Thing(other as const Thing)
    nm = other.nm & "'"
    alive += 1
end constructor
destructor Thing()
    print " ~"; nm;
    alive -= 1
end destructor
function make(nm as string) as Thing
    return Thing(nm)
end function
type Pair
    first as string
    second as string
end type
function pairof(first as string) as Pair
    dim as Pair p
    p.first = first : p.second = first & first
    return p
end function
function join(first as Thing, byval second as Thing, third as string) as string
    if third = "bad" then error 6
    return first.nm & second.nm & third
end function
function both(first as Pair, second as string) as string
    if second = "bad" then error 7
    return first.first & first.second & second
end function

sub work(path as string, times as integer)
    dim as integer tries
    on error goto failed
again:
    print " "; join(Thing("one"), make("two"), path & "");
    print " "; both(pairof(path & "a"), path & "");
    print " "; join(iif(tries, Thing("three"), make("four")), Thing("five"), path & "");
    print " "; join(make("six"), Thing(path & ""), "seven");
    exit sub
failed:
    print " error"; err;
    tries += 1
    if tries < times then goto again
end sub
work("fine", 1)
print " left"; alive
work("bad", 2)
print " left"; alive

' Copies that a procedure got: a default value, and an object whose type has a destructor, but no constructor
type Token
    number as integer
    declare destructor()
end type
destructor Token()
    print " ~"; str(number);
end destructor
function copies(byval a as Thing = Thing("default"), byval b as Token) as integer
    return len(a.nm) + b.number
end function
type Label
    text as zstring * 80
    number as integer
end type
sub pass(path as string)
    dim as Token t
    dim as Label l
    on error goto failed
    t.number = 1
    l = type(l.text & space(70), copies( , t) + len(join(Thing("one"), make("two"), path & "")))
    print l.number;
failed:
end sub
pass("fine")
print " left"; alive
pass("bad")
print " left"; alive

' What ERROR needs for its number lives until then, and no longer.
sub failas(path as string)
    on error goto failed
    error len(join(Thing("one"), make("two"), path & ""))
failed:
    print " error"; err;
end sub
failas("fine")
print " left"; alive
