' PRESERVE and a target in parentheses resize the array that another module has, and define none here.
' library: modules/stock.bas
extern stock() as integer
#inclib "stock"
declare sub fill()

fill()
redim preserve stock(1 to 9)
print ubound(stock); stock(3)
redim (stock)(1 to 12)
print ubound(stock); stock(3)
