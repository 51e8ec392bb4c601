' Lists of any type, and loops over them, made by macros.
'
'     ListOf(string)                     defines the type List_string, once a module
'     dim as List_string names
'     names.add("Ada")
'     foreach(who, names)
'         print who
'     next_each
#pragma once

#macro ListOf(T)
    type List_##T
        declare sub add(byval item as const T)
        declare sub sort()
        declare operator [](index as integer) byref as T
        declare property count() as integer
    private:
        as T items(any)
        as integer used
    end type

    ' A copy comes in: the list's own items move when it grows.
    sub List_##T.add(byval item as const T)
        if used > ubound(items) then redim preserve items(0 to used * 2 + 7)
        items(used) = item
        used += 1
    end sub

    ' Items keep their order when neither is smaller.
    sub List_##T.sort()
        for i as integer = 1 to used - 1
            dim as T item = items(i)
            dim as integer place = i
            while place > 0 andalso item < items(place - 1)
                items(place) = items(place - 1)
                place -= 1
            wend
            items(place) = item
        next
    end sub

    operator List_##T.[](index as integer) byref as T
        return items(index)
    end operator

    property List_##T.count() as integer
        return used
    end property
#endmacro

#macro foreach(item, list)
    for each_##item as integer = 0 to (list).count - 1
        var byref item = (list)[each_##item]
#endmacro
#define next_each next
