' zqc: -maxerr inf
' Each parameter is refused, or corrected, for one reason.
dim global as integer
sub unsized(byval z as zstring) : end sub ' error 28: Expected pointer
sub sized(byval z as zstring * 8) : end sub ' error 59: Illegal specification, at parameter 1 (z) of sized()
sub pointed(byref z as zstring) : end sub
sub untyped(byref x as any) : end sub ' error 59: Illegal specification, at parameter 1 (x) of untyped()
sub bounds(v(1 to 5) as integer) : end sub ' error 59: Illegal specification, at parameter 1 (v) of bounds()
sub passing(byval v() as integer) : end sub ' error 59: Illegal specification, at parameter 1 (v) of passing()
sub anybounds(v(any, any) as integer) : end sub
sub reference(x as integer = global) : end sub ' error 272: Local symbols can't be referenced, at parameter 1 (x) of reference()
sub missing(x as integer, ) : end sub ' error 59: Illegal specification, at parameter 2 ()) of missing()
sub number(5 as integer) : end sub ' error 59: Illegal specification, at parameter 1 (5) of number()
sub bare(x) : end sub ' error 147: Default types or suffixes are only valid in -lang deprecated or zqlite or qb
sub word(next as integer, b as string) : end sub ' error 59: Illegal specification, at parameter 1 (next) of word() (next is a keyword) & warning 47(1): Use of reserved global or backend symbol, word
sub unknown(x as undefined) : end sub ' error 59: Illegal specification, at parameter 1 (x) of unknown() (undefined is no type here)
sub fixed(x as string * 5) : end sub ' error 324: Fixed-length string combined with BYREF (not supported)
sub values(v() as integer = any) : end sub
sub value(v() as integer = 5) : end sub ' error 59: Illegal specification, at parameter 1 (v) of value()
sub novalue(x as integer = ) : end sub ' error 9: Expected expression
sub twice(x as integer = 5, x as integer) : end sub ' error 4: Duplicated definition, at parameter 2 (x) of TWICE()
sub dots(n as integer, .) : end sub ' error 59: Illegal specification, at parameter 2 (...) of dots()
sub notlast cdecl (n as integer, ..., b as integer) : end sub ' error 7: Expected ')'
sub unclosed(n as integer : end sub ' error 7: Expected ')'
declare sub nameless(as integer, (any) as integer, print as string, as any ptr)
declare sub anybyval(byval as any) ' error 59: Illegal specification, at parameter 1 of anybyval()
declare sub nested(a as sub(b as sub(c as sub(d as sub(e as sub(f as sub(g as sub(h as integer))))))))
declare sub deeper(a as sub(b as sub(c as sub(d as sub(e as sub(f as sub(g as sub(h as sub(i as integer))))))))) ' error 27: Recursion level too deep, at parameter 1 (i)
declare sub cutoff( ' error 59: Illegal specification, at parameter 1 of cutoff()
sub texts(v() as zstring * 4) : end sub
dim longer(1) as zstring * 8
texts longer() ' error 58: Type mismatch, at parameter 1 (v) of TEXTS()
