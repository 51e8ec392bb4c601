' zqc: -lang zqlite
' What WITH keeps outlives a GOSUB to another WITH.
option gosub

type Page
    number as integer
    filler(2000) as byte
end type

function made(number as integer) as Page
    dim result as Page
    result.number = number
    made = result
end function

with made(1)
    gosub another
    print .number;
end with
with made(2)
    gosub another
    print .number
end with
end

another:
with made(3)
    print .number;
end with
return
