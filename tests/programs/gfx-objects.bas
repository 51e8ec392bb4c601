' Drawing statements take objects that can be cast to a pointer, and memory in records.
#include "gfx-show.bi"

type Sprite
    as integer id
    as any ptr image
    declare constructor()
    declare destructor()
    declare operator cast() as any ptr
end type
constructor Sprite()
    image = imagecreate(4, 4, 0)
end constructor
destructor Sprite()
    imagedestroy image
end destructor
operator Sprite.cast() as any ptr
    return image
end operator

type Cell
    as ulong value
end type

type Sheet
    as ubyte fixed_(0 to 60)
    as ubyte flexible(any)
end type
dim shared as Sheet sheets(1 to 2)
dim shared as integer calls
function chosen( byval i as integer ) byref as Sheet
    calls += 1
    return sheets(i)
end function

screenres 8, 8
scope
    dim as Sprite one, several(2 to 4)
    pset one, (1, 1), 5
    pset several(3), (1, 1), 6
    line several(4), (0, 0)-(3, 3), 7, bf
    get several(4), (0, 0)-(1, 1), several(2)
    put (0, 0), several(3), pset
    note point(1, 1, one) & point(1, 1, several(3)) & point(1, 1) & point(1, 1, several(2))

    dim as Cell plain(3 to 20)
    get one, (0, 0)-(3, 3), plain(4)
    put (4, 4), plain(4), pset
    note str(point(5, 5))

    ' A record is looked for once.
    redim (chosen(2).flexible)(5 to 60)
    calls = 0
    get one, (0, 0)-(3, 3), chosen(1).fixed_(3)
    get one, (0, 0)-(3, 3), chosen(2).flexible()
    note err & " " & calls & " " & sheets(1).fixed_(3 + 32 + 5) & sheets(2).flexible(5 + 32 + 5)
end scope
finish
