' A record that a procedure returns keeps its array when it is assigned to itself.
type Element
    as string text
    declare constructor()
    declare destructor()
    declare operator let(byref other as const Element)
end type
constructor Element() : end constructor
destructor Element() : end destructor
operator Element.let(byref other as const Element) : text = other.text : end operator
type Record
    as string name
    list(any) as Element
end type
dim shared records(0 to 1) as Record
function found(index as long) byref as Record
    return records(index)
end function
records(0).name = "name"
redim (records(0).list)(1)
records(0).list(1).text = "kept"
found(0) => found(0)
print records(0).name; " "; records(0).list(1).text
found(1) => found(0)
found(0) => found(0)
print records(1).name; " "; records(1).list(1).text; " "; records(0).name; " "; records(0).list(1).text
