' Behind a byte-order mark, reports are UTF-8 as the source is.
dim x as long
x = ö ' error 9: Expected expression, found 'ö'
x = € ' error 9: Expected expression, found '€'
x = 1 😀 ' error 3: Expected End-of-Line, found '😀'
var w = wstr("é") ' error 24: Invalid data types
var u = ucase(wstr("é")) ' error 24: Invalid data types
for "Grüße, 世界" ' error 14: Expected identifier, found 'Grüße, 世界'
größe = 1 ' error 42: Variable not declared, gr
next
