' Properties: plain and indexed, read and written, chained.
type Row
	cells(0 to 3) as integer
	declare property item(i as integer) as integer
	declare property item(i as integer, value as integer)
end type
type Table
	declare constructor()
	declare property name() as string
	declare property name(byref s as string)
	declare property first() byref as Row
	declare property count() as integer
	rows(0 to 1) as Row
	_name as string
end type
property Row.item(i as integer) as integer
	property = cells(i)
end property
property Row.item(i as integer, value as integer)
	cells(i) = value
end property
constructor Table()
	_name = "none"
end constructor
property Table.name() as string
	return _name
end property
property Table.name(byref s as string)
	_name = "<" & s & ">"
end property
property Table.first() byref as Row
	return rows(0)
end property
property Table.count() as integer
	property = 2
end property

dim t as Table
t.name = "x" : print t.name
t.name = t.name & "y" : print t.name
t.first.item(2) = 5
t.rows(1).item(0) = t.first.item(2) + 1
print t.first.item(2); t.rows(1).item(0); t.count
with t
	.name = "w"
	print .name; len(.name)
	.first.cells(1) = 9
	print .first.item(1)
end with
