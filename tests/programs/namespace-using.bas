' What USING makes visible, and that a namespace opened again reaches those who use it.
namespace Inner
    const depth = 3
end namespace

namespace Tools
    using Inner
    const size = 10
    dim shared count as long = 1
    function twice(byval n as long) as long
        return 2 * n
    end function
end namespace

namespace User
    using Tools
    function total() as long
        return twice(size) + depth + count
    end function
end namespace

namespace Tools
    enum color
        red = 5
        green
    end enum
    function late() as long
        return twice(green)
    end function
end namespace

namespace User
    function colors() as long
        return red + late()
    end function
end namespace

' Tools's RED never was visible here.
enum signal
    red = 7
end enum

print User.total(); User.colors(); red; Tools.red

scope
    using Tools
    print size; twice(count)
end scope

' Nobody sees it just now.
namespace Tools
    const newest = 4
    type count
        as long n
    end type
end namespace
print User.newest; User.count
scope
    using Tools
    dim as count c = (newest)
    print c.n; count
end scope
