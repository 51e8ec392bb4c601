' What may not stand in the expression around them may stand in brackets, and nowhere behind them.
type row
	as integer items(any)
end type
dim as row rows(2)
dim as row ptr p = @rows(0)
dim as integer number(3) = {0, 1, 2}
redim p[number(2)].items(3)
redim preserve (*p).items(4)
redim p[iif(number(1) = 1, 1, 2)].items(number(1) to 5)
print ubound(rows(2).items); ubound((*p).items); lbound(p[1].items); ubound(p[1].items)

const count = 3
dim as zstring * iif(count = 3, 8, 16) text = "text"
dim as string * len("ab") + (count = 3) * -2 fixed = "fixed"
dim as integer<iif(count > 2, 32, 64)> narrow = 5
print text; sizeof(text); " "; fixed; len(fixed); sizeof(narrow); narrow

sub show(n as integer, m as integer = 0)
	print n; m
end sub
rows(0).items(1) = 7
show -(*p).items(1), 2
