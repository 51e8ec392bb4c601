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
end scope
finish
