' DELETE frees the object that its operand named at first: the destructor may change what names it.
type Part
    declare destructor()
    as Part ptr parent, first, following
    as string text
end type
dim shared as Part ptr latest, several, table(0 to 1)
dim shared as integer ended
destructor Part()
    ended += 1
    while first
        delete first
    wend
    if parent then parent->first = following
    latest = 0 : several = 0 : table(0) = 0
end destructor

dim as Part ptr root = new Part
for i as integer = 1 to 3
    dim as Part ptr child = new Part
    child->parent = root
    child->following = root->first
    root->first = child
next
delete root->first
print ended; root->first <> 0;
delete root
print ended;
latest = new Part
delete latest
several = new Part[3]
delete[] several
table(0) = new Part
delete table(0)
print ended

' NEW[] makes as many elements as there is room for.
type Counted
    declare constructor()
    declare operator new[](size as uinteger) as any ptr
    value as integer
end type
dim shared as integer count = 3, made
constructor Counted()
    made += 1
end constructor
operator Counted.new[](size as uinteger) as any ptr
    count = 1000
    return allocate(size)
end operator
deallocate new Counted[count]
print made; count
