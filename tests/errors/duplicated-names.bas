' zqc: -maxerr 50
' Which names may be shared, and which may not.
dim v as long
dim v as string ' error 4: Duplicated definition, v
const c = 1
const c = 1
const c = 2 ' error 4: Duplicated definition, c
const v = 1 ' error 4: Duplicated definition, v (v is a variable)
type t
    n as long
end type
type t as long ' error 4: Duplicated definition
dim t as long
sub t() ' error 4: Duplicated definition
end sub
here:
here: ' error 4: Duplicated definition, here
sub locals()
    dim v as string
    dim v as string ' error 4: Duplicated definition, v
    scope
        dim v as double
    end scope
end sub
' refused as an overload, and only once
sub w cdecl overload (a as long, ...) : end sub ' error 4: Duplicated definition
const true = true
const false = 5 ' warning 39(1): Redefinition of intrinsic
const false = 6 ' error 4: Duplicated definition, false
namespace locals ' error 4: Duplicated definition, locals
end namespace
print undefined ' error 42: Variable not declared, undefined
' a name that the language has, often unknown to the program's author
dim chain as integer ' error 4: Duplicated definition, chain (chain is a keyword)
dim screen as integer ' error 4: Duplicated definition, found 'screen' (screen is a keyword)
dim as integer n, circle ' error 4: Duplicated definition, found 'circle' (circle is a keyword)
sub kill() ' error 4: Duplicated definition, kill (kill is a keyword)
end sub
sub draws(x as long, window as long) ' error 59: Illegal specification, at parameter 2 (window) of draws() (window is a keyword)
end sub
dim 5 ' error 14: Expected identifier, found '5'
goto then ' error 14: Expected identifier, found 'then' (then is a keyword)
' every method has a variable THIS
type Owner
    name as string
    const this = 5 ' error 4: Duplicated definition, this
    declare sub this() ' error 4: Duplicated definition
    declare property this() as long ' error 4: Duplicated definition
    declare sub rename()
end type
sub Owner.rename()
    name = "Ada"
end sub
' a type is no variable
type Named
    text as string
end type
named.text = "Ada" ' error 42: Variable not declared, named
