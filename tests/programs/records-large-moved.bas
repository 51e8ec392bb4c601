' A large record waits outside of the stack while its target is found: that may enlarge the array, and free the old one.
type plain
    as integer n
    as byte room(0 to 99999)
end type
type named
    as string n
    as byte room(0 to 99999)
end type

#macro growing(T)
type list_of_##T
    as T ptr items
    as integer count
    declare operator [](i as integer) byref as T
    declare destructor()
end type
operator list_of_##T.[](i as integer) byref as T
    if i >= count then
        var larger = new T[i + 1]
        for k as integer = 0 to count - 1
            larger[k] = items[k]
            clear(items[k].room(0), &hAA, sizeof(items[k].room))
        next
        if items then delete[] items
        items = larger
        count = i + 1
    end if
    return items[i]
end operator
destructor list_of_##T()
    delete[] items
end destructor
#endmacro
growing(plain)
growing(named)

dim numbers as list_of_plain, names as list_of_named
numbers[0].n = 1
numbers[0] = numbers[2]
print numbers[0].n
numbers[2].n = 3
numbers[2].room(99999) = 4
numbers[5] = numbers[2]
print numbers[5].n; numbers[5].room(99999)

names[0].n = "zero"
names[0].room(99999) = 5
names[3] = names[0]
names[0] = names[6]
print names[3].n; names[3].room(99999); len(names[0].n)
