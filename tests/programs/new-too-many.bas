' sanitizers: they refuse such a size themselves
' NEW gives 0 for more elements than there is room for, also where their bytes overflow.
type Ticket
    declare destructor()
    as integer number = 7
end type
dim shared as integer destroyed
destructor Ticket()
    destroyed += 1
end destructor

dim shared as integer ptr numbers
dim shared as longint ptr cleared
dim shared as Ticket ptr tickets

sub order(count as integer)
    numbers = new integer[count] {any}
    cleared = new longint[count]
    tickets = new Ticket[count]
end sub

sub show()
    print numbers = 0; cleared = 0; tickets = 0;
    if tickets then print tickets[2].number;
    print
    delete[] numbers
    delete[] cleared
    delete[] tickets
end sub

order 3 : show
order -1 : show
order (culngint(1) shl (8 * sizeof(integer) - 3)) + 1 : show
order (culngint(1) shl (8 * sizeof(integer) - 1)) \ sizeof(integer) : show
print destroyed
