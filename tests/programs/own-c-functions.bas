' A program's procedures with the names of C functions are its own, those that a later line defines too.
extern "C"
declare function ceil(byval x as double) as double
end extern
sub early()
    print ceil(1.5);
end sub
extern "C"
function floor(byval x as double) as double
    return x + 100
end function
function ceil(byval x as double) as double
    return x + 200
end function
private function strlen(byval text as const zstring ptr) as integer
    return 300
end function
end extern
function absolute cdecl alias "abs" (byval x as long) as long
    return x + 400
end function
early()
print floor(1.5); strlen("abc"); absolute(-1)
