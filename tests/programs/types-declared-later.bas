' Names of types that are used before the type is declared, in any spelling.
type PNode as Node ptr
type Text as Line10
type Line10 as string * 10
type Flag as State

declare function second overload (byval p as PNode) as long
declare sub visit(byval p as PNode = 0)

type NODE
    nxt as PNode
    v as long
end type
enum State
    off_, on_
end enum

function second(byval p as PNode) as long
    return p->nxt->v
end function

sub visit(byval p as Node ptr)
    print iif(p, "a node", "none")
end sub

sub onlyhere()
    type P as Never ptr
    dim q as P, list(any) as P
    redim list(2)
    print q = 0; ubound(list)
end sub

dim n as Node, m as Node, h as PNode = @n
dim s as Text, f as Flag = on_
n.nxt = @m
h->nxt->v = 5
s = "a text of many letters"
print second(h); sizeof(s); f
print "["; s; "]"
visit()
visit(h)
onlyhere()
