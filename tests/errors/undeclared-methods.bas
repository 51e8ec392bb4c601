' A method that its type does not declare, or not so, has one report; its body is a method's.
type Account
    balance as integer
    declare sub deposit(amount as integer)
    declare function total() as integer
end type
sub Account.deposit(amount as string) ' error 158: Declaration outside the original namespace or class
    balance += len(amount)
    this.balance = 1
end sub
sub Account.withdraw(amount as integer, fee as integer) ' error 158: Declaration outside the original namespace or class
    balance -= amount + fee
end sub
constructor Account() ' error 158: Declaration outside the original namespace or class
    balance = 5
end constructor
type onlyfields
    n as long
end type
sub onlyfields.show() ' error 158: Declaration outside the original namespace or class
    print n
end sub
