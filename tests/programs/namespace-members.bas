' Members of a namespace reach the generated code, also when a later block adds them.
namespace N
    type T
        x as long
        declare function plus(byval a as long) as long
    end type
    declare sub show(byref a as T)
    dim shared z as long
end namespace
namespace N
    function T.plus(byval a as long) as long
        return a + x
    end function
    sub show(byref a as T)
        print a.plus(5) + z
    end sub
end namespace
dim v as N.T
v.x = 2
N.z = 100
N.show(v)
using N
z = 200
show(v)
