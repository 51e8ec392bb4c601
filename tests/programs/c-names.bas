' Names that mean something in C or to the assembler; two declarations of one C routine.
' zqc: -w none
extern "C"
    sub words(byval default as long, byval char as long, byval register as long)
        print default; char; register
    end sub
    dim shared as long signed = 7, unix(1) = {8, 9}, _Bool = 10
    function volatile(x as long) as long
        return x + signed
    end function
end extern
sub decorated alias "?decorated@@YAXXZ" ()
    print "decorated"
end sub
type FIELDS
    win32 as long
    linux as long
    emscripten as long
end type
sub r8(byval x as long)
    print "r8"; x
end sub
sub flat()
    print "flat"
end sub
declare function strlen cdecl alias "strlen" (byval s as zstring ptr) as uinteger
declare function count cdecl alias "strlen" (byval s as any ptr, byval unused as long) as long
words(1, 2, 3)
r8(4)
flat()
dim as FIELDS f = (5, 6, 7)
print f.win32; f.linux; f.emscripten; strlen("abcd"); count(@"abc", 5)
print volatile(1); unix(1); _Bool
decorated()
