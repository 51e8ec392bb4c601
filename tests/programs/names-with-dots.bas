' zqc: -lang zqlite
' Where names may hold dots, an argument's does too, whatever the name in front of it means.
enum colour
    red = 3
end enum
type stat
    size as integer
end type
declare sub show(byval points as integer)
declare sub stat(byval points as integer)
dim high.score as integer, colour.red as integer, player.name as string
high.score = 900 : show high.score
colour.red = 8
if high.score then show colour.red
stat high.score
player.name = "Eve"
print len((player.name)); sizeof((high.score)) = sizeof(integer)
sub show(byval points as integer)
    print points
end sub
sub stat(byval points as integer)
    print "stat"; points
end sub
