' What cannot be built is reported, and parsing goes on behind it.
type U extends object
    n as integer
    enum KIND
        small
    end enum
end type
dim as U u1
print u1 is ' error 9: Expected expression
print u1.KIND ' error 120: Expected period ('.')
dim as integer x
dim as string f
read u1 ' error 24: Invalid data types
open "f" for ' error 17: Syntax error
print chr("A") ' error 58: Type mismatch
dim as integer y = nosuch ' error 42: Variable not declared
pset (1, 2), ' error 9: Expected expression
paint (1, 2), 3, ' error 9: Expected expression
view (0, 0)-(9, 9), 1, ' error 9: Expected expression
print point(1, 2,) ' error 9: Expected expression
print len%(f) ' warning 44(1): Suffix ignored, in 'len%'
print asc$(f) ' warning 44(1): Suffix ignored, in 'asc$'
dim as const integer c = 5
print __ZQ_EVAL__(c) ' error 11: Expected constant
on x goto a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, _
    a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a, a ' error 287: Too many labels
a:
namespace N
    function .plus(byval b as long) as long ' error 131: Declaration outside the original namespace
        return b
    end function
end namespace
