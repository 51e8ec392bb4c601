' What the constructor of an array's element is given by default ends before the next element begins.
dim shared alive as integer
type Mark
    declare constructor(n as long)
    declare destructor()
    as long n
end type
constructor Mark(n as long)
    this.n = n
    alive += 1
end constructor
destructor Mark()
    alive -= 1
end destructor

type Cell
    declare constructor(byref text as const string = "text", byref m as const Mark = Mark(5))
    as string text
    as integer seen
end type
constructor Cell(byref text as const string, byref m as const Mark)
    this.text = text & m.n
    seen = alive
end constructor
type Row
    cells(1 to 3) as Cell
end type

sub fill(count as integer)
    dim as Cell list(1 to 3)
    dim as Row r
    dim as Cell ptr more = new Cell[count]
    print list(3).text; list(3).seen; r.cells(3).seen; more[count - 1].seen
    delete[] more
end sub
fill(3)
print alive
