' zqc: -lang qb
' What CALL names is called, or refused: it never declares a variable.
type T
    a as long
end type
const five = 5
call T = 5 ' error 17: Syntax error
call T(1) ' error 17: Syntax error
call five ' error 17: Syntax error
