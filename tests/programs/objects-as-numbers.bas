' Where a number is wanted, an object's CAST operator gives one, and that becomes what is wanted.
type Amount
    as double value
    declare operator cast() as double
end type
operator Amount.cast() as double
    return value
end operator
type Count
    as longint value
    declare operator cast() as longint
end type
operator Count.cast() as longint
    return value
end operator
type Word_ extends zstring
    as string text
    declare operator cast() as zstring ptr
    declare operator cast() byref as zstring
end type
operator Word_.cast() as zstring ptr
    return strptr(text)
end operator
operator Word_.cast() byref as zstring
    return *strptr(text)
end operator

dim as integer fixed(4) = {0, 10, 20, 30, 40}
dim as string s = "abcde"
redim as integer resized(4)
resized(3) = 300

#macro indexes(i)
    print fixed(i); resized(i); (@fixed(0))[i]; s[i]
    open "objects-as-numbers.tmp" for binary as #1
    put #1, , fixed(0), i
    print lof(1) = 3 * sizeof(integer)
    close #1
#endmacro
dim a as Amount = (2.6), c as Count = (3)
indexes(a)
indexes(c)
kill "objects-as-numbers.tmp"
a.value = -2.6
for i as integer = 6 to 0 step a
    print i;
next
print

' A text is read, and its address is none of the numbers that it may become.
dim w as Word_
w.text = "3"
print cint(w); cdbl(w)
