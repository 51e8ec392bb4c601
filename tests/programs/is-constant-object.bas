' IS only reads: it takes constants, too.
type Animal extends object
    declare const function isdog() as boolean
end type
type Dog extends Animal
end type
const function Animal.isdog() as boolean
    return this is Dog
end function
sub tell(byref x as const Animal, p as const Animal ptr)
    print x is Dog; *p is Dog; x.isdog()
end sub
dim as Dog rex
dim as const Animal other = Animal()
tell rex, @other
tell other, @rex
print other is Dog
