' 100 blocks side by side, with 100 KB each, fit on the stack.
dim shared as long sum
#macro once
    scope
        dim as byte b(0 to 99999)
        sum += 1 + b(99999)
        b(99999) = 1
    end scope
#endmacro
#macro ten
    once
    once
    once
    once
    once
    once
    once
    once
    once
    once
#endmacro
sub hundred()
    ten
    ten
    ten
    ten
    ten
    ten
    ten
    ten
    ten
    ten
end sub
hundred()
print sum
