' Opening a namespace again shows its members to those who use it, and to nobody else.
dim a as long
namespace N
    const one = 1, two = 2
end namespace
namespace B
    using N
end namespace
namespace N
    enum color
        red
    end enum
end namespace
a = one ' error 42: Variable not declared, one
a = red ' error 42: Variable not declared, red
scope
    using N
    a = two
end scope
a = two ' error 42: Variable not declared, two
