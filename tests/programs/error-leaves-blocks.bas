' zqc: -e
' An error destroys what it leaves, once. What it has jumped over is empty behind the handler, and no destructor runs for it.
type Thing
    nm as string
    declare constructor(nm as string)
    declare destructor()
end type
dim shared as integer alive
constructor Thing(nm as string)
    if nm = "bad" then error 5
    this.nm = nm
    alive += 1
end constructor
destructor Thing()
    print " ~"; nm;
    alive -= 1
end destructor

type Person
    nm as string
    friends(any) as string
    age as integer = 30
end type

function fetch(path as string) as string
    if path = "missing" then error 2
    return path
end function

' From inner blocks, and over declarations
sub show(path as string)
    on error goto failed
    dim as Thing outer = Thing("outer")
    for i as integer = 1 to 2
        dim as string text = fetch("text" & i)
        dim as Thing inner = Thing("inner" & i)
        select case fetch("chosen") & i
        case "chosen2"
            dim as string words(1 to 3) = { fetch(path), "two", "three" }
            dim as Thing last = Thing(words(1))
            print " "; words(1);
        end select
    next
    dim as string text = fetch("late")
    dim as long size = len(text), sizes(1 to 3)
    sizes(3) = size
    dim as Thing late = Thing("late")
    dim as Person who
    who.nm = fetch("Ann")
    dim as string list(any)
    redim list(1 to 2)
    list(2) = who.nm
    print " "; list(2);
    exit sub
failed:
    print " error"; err;
    text &= "!"
    who.nm &= "nobody"
    redim preserve list(0 to who.age)
    list(30) = text & who.nm
    print " "; list(30); late.nm; size; sizes(ubound(sizes));
end sub
for i as integer = 1 to 3
    show(iif(i = 1, "fine", iif(i = 2, "missing", "bad")))
    print " left"; alive
next

' A handler beside the failing statement keeps its block's variables, one in front of them has them made anew.
sub retry()
    dim as integer tries
    do
again:
        on error goto again
        tries += 1
        dim as Thing t = Thing("try" & tries)
        if tries < 3 then
            dim as Thing deep = Thing("deep")
            fetch("missing")
        end if
        on error goto here
        if tries < 6 then
            dim as Thing deep = Thing("deep")
            fetch("missing")
        end if
here:
        print " "; t.nm;
        tries += 1
    loop until tries > 6
end sub
retry()
print " left"; alive

' What WITH and VAR keep, and a handler that fails itself
sub kept(path as string)
    dim as integer tries
    on error goto failed
    with type<Thing>(fetch("with"))
        var made = Thing(fetch(path))
        print " "; .nm; " "; made.nm;
    end with
    exit sub
failed:
    tries += 1
    print " error"; err;
    if tries < 3 then
        dim as Thing again = Thing("again" & tries)
        error 9
    end if
end sub
kept("fine")
print " left"; alive
kept("missing")
print " left"; alive

' A destructor that fails at the end of its block, and the counters of a loop
type Counter extends object
    n as integer
    declare constructor()
    declare constructor(n as integer)
    declare destructor()
    declare operator for()
    declare operator step()
    declare operator next(final as Counter) as integer
end type
constructor Counter() : alive += 1 : end constructor
constructor Counter(n as integer)
    if n = 99 then error 8
    this.n = n
    alive += 1
end constructor
destructor Counter()
    alive -= 1
    if n = 4 then error 10
end destructor
operator Counter.for() : end operator
operator Counter.step() : n += 1 : end operator
operator Counter.next(final as Counter) as integer : return n <= final.n : end operator
sub count(first as integer, last as integer)
    on error goto failed
    dim as string text = "text"
    for i as Counter = Counter(first) to Counter(last)
        print i.n;
    next
    print " counted";
    exit sub
failed:
    print " error"; err; " "; text;
end sub
count(1, 2)
print " left"; alive
count(99, 3)
print " left"; alive
count(1, 99)
print " left"; alive
count(1, 3)
print " left"; alive

' In the module's own code
on error goto failed
for i as integer = 1 to 2
    dim as Thing inner = Thing("inner")
    fetch("missing")
next
dim as string late = fetch("late")
failed:
late &= "!"
print late; " left"; alive
