' Local variables of EXTERN "C" procedures are their own, whatever else has the same name.
extern "c"
function first() as long
    static calls as long
    calls += 1
    scope
        dim t as long = 10
        calls += t
    end scope
    scope
        dim t as long = 100
        calls += t
    end scope
    return calls
end function
function second() as long
    static calls as long
    calls += 2
    return calls
end function
end extern
print first(); first(); second(); second()
