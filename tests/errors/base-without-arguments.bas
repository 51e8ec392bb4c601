' A base that needs arguments gets them from each constructor.
type Base1
    n as long
    declare constructor(x as long)
end type
constructor Base1(x as long)
end constructor
type Heir extends Base1
    declare constructor()
    declare constructor(byref x as const Heir)
    m as long
end type
constructor Heir(byref x as const Heir)
    base(x.n)
end constructor
constructor Heir()
end constructor ' error 185: Missing BASE() initializer (base UDT without default constructor requires manual initialization), found '''
