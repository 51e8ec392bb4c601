' A variadic procedure cannot be overloaded; what follows is checked all the same.
sub f cdecl overload (a as long, ...)  ' error 4: Duplicated definition
end sub
x = 1  ' error 42: Variable not declared, x (var x = ... declares a new one)
