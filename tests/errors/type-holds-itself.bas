type Whole
    n as integer
    part as Whole ' error 88: Recursive TYPE or UNION not allowed
    union
        m as integer
        other as Whole ' error 88: Recursive TYPE or UNION not allowed
    end union
end type
dim as Whole w
print w.n
