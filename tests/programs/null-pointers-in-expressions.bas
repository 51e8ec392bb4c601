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

sub reached(entry as Node ptr)
    print @entry->link = 0
end sub
reached(cptr(Node ptr, len(command) - offsetof(Node, link)))
