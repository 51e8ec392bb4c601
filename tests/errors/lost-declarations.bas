' zqc: -maxerr inf
' A faulty statement may have declared the unknown names in it: their uses have no report of their own.
integer count = 5 ' error 3: Expected End-of-Line
dmi as string text = "a" ' error 42: Variable not declared, dmi
dim Double size ' error 4: Duplicated definition
as integer places(3) ' error 3: Expected End-of-Line
print COUNT; text; size; places(2)
print other ' error 42: Variable not declared, other
#inculde "shapes.bi" ' error 17: Syntax error
draw_shape(count)
print other2
