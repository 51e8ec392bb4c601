' Bounds whose element 0 would lie gigabytes away: a date as an index
type sample
    as double low, high
    as long count
end type
dim shared days(20240101 to 20240131) as string * 120
dim shared samples(-300000010 to -300000001) as sample

sub inframe(byval today as integer)
    dim notes(20240101 to 20240131) as string * 120
    notes(today) = days(today) + "!"
    notes(20240131) = "end"
    print notes(20240105); " "; notes(today + 26)
end sub

dim today as integer = 20240105, first as integer = -300000010
days(today) = "today"
days(20240131) = "last"
print days(20240105); " "; days(today + 26)
inframe(today)

samples(first) = type<sample>(1.5, 2.5, 3)
samples(first + 9) = samples(first)
samples(first + 9).count += samples(first).count
samples(-300000005) = samples(first + 9)
print samples(first + 5).low + samples(-300000005).high; samples(first + 5).count

dim shared lowest(-9223372036854775807 to -9223372036854775805) as long
lowest(-9223372036854775806) = 7
print lowest(-9223372036854775806); *@lowest(-9223372036854775806)
