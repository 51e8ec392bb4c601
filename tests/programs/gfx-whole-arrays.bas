' GET fills any array that is named as a whole from its first element on, whatever its bounds.
#include "gfx-show.bi"

dim shared as long steady(1 to 2, -1 to 40)
redim shared as long flexible(5 to 90)
type Album
    as long before
    as long pages(any)
end type
dim shared as Album album_
redim album_.pages(3 to 60)
sub take(a() as long)
    get (0, 0)-(1, 1), a()
end sub

screenres 4, 4, 32
pset (1, 1), rgb(1, 2, 3)
get (0, 0)-(1, 1), steady()
get (0, 0)-(1, 1), flexible()
cls
put (0, 0), steady(), pset
note str(point(1, 1) = rgb(1, 2, 3))
cls
put (0, 0), flexible(), pset
note str(point(1, 1) = rgb(1, 2, 3))
take(flexible())
cls
put (0, 0), flexible(5), pset
note str(point(1, 1) = rgb(1, 2, 3))
get (0, 0)-(1, 1), album_.pages
cls
put (0, 0), @album_.pages(3), pset
note str(point(1, 1) = rgb(1, 2, 3))
cls
put (0, 0), album_.pages(), pset
note str(point(1, 1) = rgb(1, 2, 3)) & ubound(album_.pages)
finish
