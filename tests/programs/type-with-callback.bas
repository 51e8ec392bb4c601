' Types that need each other: through a procedure pointer, through a pointer, and by value.
type T
    cb as sub(byval x as T)
    n as long
end type
sub show(byval x as T)
    print x.n
end sub
dim as T v
v.cb = @show
v.n = 42
v.cb(v)

type TREE as TREE_
type NODE
    owner as TREE ptr
    value as long
end type
type TREE_
    root as NODE
    tag as byte
end type
dim as TREE_ t
t.root.owner = @t
t.root.value = 7
t.tag = 3
print t.root.owner->root.value; t.root.owner->tag
