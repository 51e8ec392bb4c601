' An object is not copied past the constructor that its type has for that: this one wants no constant.
type Owner
    declare constructor()
    declare constructor(byref other as Owner, shares as boolean = false)
    as any ptr owned
end type

dim constant as const Owner = Owner()
dim copy as Owner = Owner(constant)           ' error 99: No matching overloaded function
var made = new Owner(constant)                ' error 99: No matching overloaded function

type Started
    declare constructor()
    as integer n
end type
dim first as Started
dim second as Started = Started(first, 1)     ' error 1: Argument count mismatch
dim third as Started = Started(1)             ' error 99: No matching overloaded function
