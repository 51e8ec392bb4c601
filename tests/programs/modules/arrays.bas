type Table
	static cells(-1 to 1) as double
	as long rows
end type
dim Table.cells(-1 to 1) as double = {1.5, 2.5, 3.5}
extern numbers(1 to 3) as long
dim numbers(1 to 3) as long = {1, 2, 3}
extern texts(0 to 1, 5 to 6) as string
dim texts(0 to 1, 5 to 6) as string
texts(1, 5) = "text"
extern grown() as short
dim grown() as short
redim grown(1 to 2)
grown(1) = 1
grown(2) = 2
