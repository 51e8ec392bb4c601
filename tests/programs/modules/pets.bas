type Pet extends object : end type
type Cat extends Pet : end type
function newcat() as Pet ptr
	return new Cat
end function
