' zqc: -gen gas64
' A text comes as a pointer, and only C compilers can take a structure from a list on Linux.
type PAIR
    as integer a, b
end type
sub show cdecl (byval count as integer, ...)
    dim as cva_list list
    cva_start(list, count)
    dim as PAIR p = cva_arg(list, PAIR) ' error 24: Invalid data types
    dim as string text = cva_arg(list, string) ' error 24: Invalid data types
    cva_end(list)
end sub
