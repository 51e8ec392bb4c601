' ERASE of a fixed-size array clears it in place, also through a parameter.
sub clearit(a() as integer)
  erase a
end sub
dim b(1 to 3) as integer = {7, 7, 7}
clearit b()
print b(2); ubound(b)

type Jar
  as integer spoons = 5
  as string content
end type
dim jars(1 to 3) as Jar
jars(2).spoons = 1 : jars(2).content = "jam"
erase jars
print jars(2).spoons; len(jars(2).content); ubound(jars)
