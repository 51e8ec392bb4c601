' C functions, called from here and calling back: snprintf, qsort, bsearch and strtod.
#ifdef __ZQ_64BIT__
    type size_t as ulongint
#else
    type size_t as ulong
#endif

type Compare as function cdecl (byval a as const any ptr, byval b as const any ptr) as long

extern "C"
    declare sub qsort(byval first as any ptr, byval count as size_t, byval size as size_t, byval order as Compare)
    declare function bsearch(byval key as const any ptr, byval first as const any ptr, byval count as size_t, _
                             byval size as size_t, byval order as Compare) as any ptr
    declare function snprintf(byval buffer as zstring ptr, byval size as size_t, byval format as const zstring ptr, ...) as long
    declare function strtod(byval text as const zstring ptr, byval rest as zstring ptr ptr) as double
end extern

type City
    as zstring * 16 name
    as long people
    as double latitude
end type

dim shared as City cities(...) = { _
    ("Lisbon",    545796, 38.73), _
    ("Reykjavik", 139875, 64.15), _
    ("Vienna",   2005760, 48.21), _
    ("Tallinn",   457572, 59.44), _
    ("Valletta",    5157, 35.90) }

const count = ubound(cities) + 1

' What C calls gets what C passes: pointers to two elements of the array.
function bylatitude cdecl (byval a as const any ptr, byval b as const any ptr) as long
    return sgn(cast(const City ptr, a)->latitude - cast(const City ptr, b)->latitude)
end function

function byname cdecl (byval a as const any ptr, byval b as const any ptr) as long
    dim as const City ptr first = a, second = b
    return iif(first->name < second->name, -1, iif(first->name > second->name, 1, 0))
end function

sub show(title as string, order as Compare)
    dim as zstring * 40 text
    print title
    qsort(@cities(0), count, sizeof(City), order)
    for i as integer = 0 to count - 1
        snprintf(@text, sizeof(text), "  %-10s %8d %6.1f", @cities(i).name, cities(i).people, cities(i).latitude)
        print text
    next
end sub

show("From south to north:", @bylatitude)
show("By name:", @byname)

dim as City wanted
wanted.name = "Tallinn"
dim as City ptr found = bsearch(@wanted, @cities(0), count, sizeof(City), @byname)
print wanted.name; " is number"; found - @cities(0) + 1; " of"; count

dim as zstring ptr rest
dim as double number = strtod("6.25 kilometres", @rest)
print "A number:"; number; ", and what follows it: '"; *rest; "'"
