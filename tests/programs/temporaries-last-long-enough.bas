' An object that only gives a number to a statement lives until the statement has used it.
type Number
    value as integer
    declare constructor(value as integer)
    declare destructor()
    declare operator cast() as integer
end type
dim shared as integer alive
constructor Number(value as integer)
    this.value = value
    alive += 1
end constructor
destructor Number()
    value = -1
    alive -= 1
end destructor
operator Number.cast() as integer
    return value
end operator
function wide(n as Number) as wstring ptr
    static text as wstring * 8
    text = wstr(n.value)
    return @text
end function

dim as long a(0 to 4) = {0, 1, 2, 3, 4}
swap a(Number(3)), a(Number(4))
print a(3); a(4); alive

dim as string text
open "numbers.txt" for output as #2
print #Number(2), "two"; Number(3).value
close
open "numbers.txt" for binary as #2
input #2, text
print text; alive
put #Number(2), Number(1), *wide(Number(41))
get #2, 1, text
print left(text, 1); alive
close
kill "numbers.txt"
