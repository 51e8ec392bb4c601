' A pointer is null when its address is 0, whatever was done with it before.
type Node
    as long value
    as Node ptr link
end type

sub emptied(start as long ptr, count as uinteger)
    clear *start, 0, count
    print start = 0;
end sub
emptied(0, len(command))

' C's own functions accept null pointers, too, where they have nothing to do.
declare function copy cdecl alias "memcpy" (target as any ptr, source as any ptr, count as uinteger) as any ptr
declare function compare cdecl alias "memcmp" (a as any ptr, b as any ptr, count as uinteger) as long
sub unused(target as any ptr, source as any ptr, count as uinteger)
    print copy(target, source, count) = 0; target = 0; source = 0;
end sub
sub equal(a as any ptr, b as any ptr, count as uinteger)
    print compare(a, b, count) = 0; a = 0; b = 0;
end sub
unused(0, 0, len(command))
equal(0, 0, len(command))

sub reached(entry as Node ptr)
    print @entry->link = 0
end sub
reached(cptr(Node ptr, len(command) - offsetof(Node, link)))
