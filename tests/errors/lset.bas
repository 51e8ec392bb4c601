type Pair
    n as integer
end type
dim p as Pair, s as string
lset p =        ' error 9: Expected expression
lset p = s      ' error 24: Invalid data types
rset p = p      ' error 24: Invalid data types
