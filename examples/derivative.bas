' Formulas that can be printed, evaluated and differentiated.
'
' A formula is a tree of terms. Terms never change, so formulas share them: each term counts its
' users and is deleted with the last one.
type TermPtr as Term ptr

type Formula
    declare constructor()
    declare constructor(value as double)
    declare constructor(term as TermPtr)
    declare constructor(byref other as const Formula)
    declare destructor()
    declare operator let(byref other as const Formula)
    declare operator cast() as string
    declare property slope() as Formula
    declare function at(x as double) as double
private:
    as TermPtr root
end type

type Term extends object
    declare constructor()
    declare virtual destructor()
    declare abstract function text() as string
    declare abstract function at(x as double) as double
    declare abstract function slope() as Formula
    as integer users
    static alive as integer
end type

type Constant extends Term
    declare constructor(value as double)
    declare function text() as string override
    declare function at(x as double) as double override
    declare function slope() as Formula override
    as double value
end type

type Variable extends Term
    declare function text() as string override
    declare function at(x as double) as double override
    declare function slope() as Formula override
end type

' Sums and products differ in what they do with their two parts.
type Pair extends Term
    declare function of(byref a as const Formula, byref b as const Formula) as TermPtr
    as Formula a, b
end type

type Sum extends Pair
    declare function text() as string override
    declare function at(x as double) as double override
    declare function slope() as Formula override
end type

type Product extends Pair
    declare function text() as string override
    declare function at(x as double) as double override
    declare function slope() as Formula override
end type

operator +(byref a as const Formula, byref b as const Formula) as Formula
    return Formula((new Sum)->of(a, b))
end operator

operator *(byref a as const Formula, byref b as const Formula) as Formula
    return Formula((new Product)->of(a, b))
end operator

' ---- formulas

constructor Formula()
    constructor(0.0)
end constructor

constructor Formula(value as double)
    constructor(new Constant(value))
end constructor

constructor Formula(term as TermPtr)
    root = term
    root->users += 1
end constructor

constructor Formula(byref other as const Formula)
    constructor(other.root)
end constructor

destructor Formula()
    root->users -= 1
    if root->users = 0 then delete root
end destructor

operator Formula.let(byref other as const Formula)
    dim as Formula copy = other     ' first: other may be a part of this formula
    swap root, copy.root
end operator

operator Formula.cast() as string
    return root->text()
end operator

property Formula.slope() as Formula
    return root->slope()
end property

function Formula.at(x as double) as double
    return root->at(x)
end function

' ---- terms

dim Term.alive as integer

constructor Term()
    alive += 1
end constructor

destructor Term()
    alive -= 1
end destructor

constructor Constant(value as double)
    this.value = value
end constructor

function Constant.text() as string
    return str(value)
end function

function Constant.at(x as double) as double
    return value
end function

function Constant.slope() as Formula
    return Formula(0.0)
end function

function Variable.text() as string
    return "x"
end function

function Variable.at(x as double) as double
    return x
end function

function Variable.slope() as Formula
    return Formula(1.0)
end function

function Pair.of(byref a as const Formula, byref b as const Formula) as TermPtr
    this.a = a
    this.b = b
    return @this
end function

function Sum.text() as string
    return "(" & a & " + " & b & ")"
end function

function Sum.at(x as double) as double
    return a.at(x) + b.at(x)
end function

function Sum.slope() as Formula
    return a.slope + b.slope
end function

function Product.text() as string
    return a & "*" & b
end function

function Product.at(x as double) as double
    return a.at(x) * b.at(x)
end function

function Product.slope() as Formula
    return a.slope * b + a * b.slope
end function

' ---- Newton's method finds the square root of two.

scope
    dim as Formula x = Formula(new Variable)
    dim as Formula f = x * x + Formula(-2.0)
    dim as Formula df = f.slope
    print "f(x)  = "; f
    print "f'(x) = "; df
    dim as double guess = 1
    for round as integer = 1 to 5
        guess -= f.at(guess) / df.at(guess)
        print using "  #.##########"; guess
    next
    print "terms in use:"; Term.alive
end scope
print "terms left:"; Term.alive
