' zqc: -exx
' A procedure's own pointer is checked where it lies, so that a recursion with many checks needs no more stack. Only gcc
' keeps room for what each of them would call.
type Cell
    as integer state
end type
dim shared as uinteger outermost, innermost
#macro recursion(name, statements)
    sub name(p as Cell ptr, depth as integer = 100)
        statements
        innermost = cast(uinteger, @depth)
        if depth = 100 then outermost = innermost
        if depth > 0 then name(p, depth - 1)
    end sub
#endmacro
#define four(statement) statement : statement : statement : statement
recursion(once, p->state = 1)
recursion(often, four(four(p->state = 1)))
dim as Cell c
once(@c)
dim as uinteger bytes = outermost - innermost
often(@c)
print iif(__ZQ_GCC__, 0, outermost - innermost - bytes)
