' An object is of the type that its declaration says, whichever module has made it.
' library: modules/pets.bas
type Pet extends object : end type
type Cat extends Pet : end type
type Dog extends Pet : end type
#inclib "pets"
declare function newcat() as Pet ptr

dim pet1 as Pet ptr = newcat()
print *pet1 is Cat; *pet1 is Dog; *cptr(object ptr, pet1) is Pet
delete pet1
