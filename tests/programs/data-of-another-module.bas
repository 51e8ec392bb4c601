' Each module reads its own DATA first.
' library: modules/table.bas
#inclib "table"
declare function square(i as integer) as integer
dim n as integer
read n
print n; square(1); square(2); square(3)
data 7
