' What only the module's last statements need is compiled with them: a procedure, the destructor of an object
' that it keeps, the copying of types in types, and what that calls in turn.
type word
    as string text
    as integer uses
end type
type entry
    as word key
    as word others(1 to 2)
end type

private function spell(byval e as entry) as string
    e.key.text += "!"
    return e.key.text + e.others(2).text
end function

private sub remember(text as string)
    static as entry last
    dim as entry before = last
    last.key.text = text
    last.others(2) = last.key
    print before.key.text; " -> "; spell(last); " "; last.key.text
end sub

type tally
    as string marks
end type
private sub count()
    static as tally sofar
    sofar.marks += "*"
    print sofar.marks
end sub

remember("a")
remember("b")
count()
count()
