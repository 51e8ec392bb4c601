' RETURN without a value ends at ELSE; an empty PRINT does, too.
sub s(n as integer)
    if n then return else print 3
    print 4
end sub
s 0
s 1
if 1 then print else print 2
