' An unknown name is reported once, and the statement around it keeps its shape: no block loses its end.
type T
    x as integer
end type
dim a as integr ' error 14: Expected identifier
dim b as string, q as T
b = "x"

if cuont = 5 then ' error 42: Variable not declared, cuont
    a = 1
elseif cuont > 7 then
    a = cuont + 1
end if
if q.y = 5 and a = 1 then ' error 18: Element not defined, y
    q.y = 3
end if
if lefft(b, (1))->c[2].d = "x" then ' error 42: Variable not declared, lefft
end if
for n = 1 to 3 ' error 42: Variable not declared, n (for n as integer = ... declares a new one)
    print n
next
do while m < 5 ' error 42: Variable not declared, m
    m += 1
loop
for i as integer = 1 to 2 : cuont = i : next
print b c ' error 3: Expected End-of-Line, found 'c'

' What is no whole name leaves the next line alone.
namespace Places
    dim as integer place
end namespace
print Places ' error 120: Expected period ('.')
q.x = "x" ' error 181: Invalid assignment/conversion
print Places. ' error 14: Expected identifier
q.x = "x" ' error 181: Invalid assignment/conversion
print . ' error 14: Expected identifier
q.x = "x" ' error 181: Invalid assignment/conversion
print len(Places.nowhere(1)) ' error 8: Undefined symbol, nowhere
print len(Places.(1)) ' error 14: Expected identifier

' A name that shares its statement with another report is named at its next use.
print first + second ' error 42: Variable not declared, first
print second ' error 42: Variable not declared, second
