' Of two texts whose making can be seen, the left one is made first: joined, compared, narrow or wide.
dim shared as string made
function f(text as string) as string
    made += text
    return text
end function
function w(text as string) as wstring ptr
    static as wstring * 10 buffers(0 to 3)
    static as integer turn
    made += text
    turn = (turn + 1) mod 4
    buffers(turn) = text
    return @buffers(turn)
end function
sub show(result as string)
    print result; " "; made
    made = ""
end sub
sub arguments cdecl (count as integer, ...)
    dim as cva_list list
    cva_start(list, count)
    print str(cva_arg(list, integer)) & *cva_arg(list, zstring ptr)
    print *cva_arg(list, zstring ptr) < str(cva_arg(list, integer))
    cva_end(list)
end sub
show f("a") & f("b") + f("c") & f("d")
show f("a") + (f("b") + f("c"))
show str(f("a") < f("b"))
show *w("a") & *w("b") & f("c") & *w("d")
show str(*w("a") = *w("b"))
show wstr(f("a")) & wstr(f("b"))
arguments 0, 5, "five", "6", 7
