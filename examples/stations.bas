' Weather stations: a text file becomes a file of records, which is then changed in place.
type Reading
    as zstring * 12 station
    as short day
    as single degrees
end type

const textfile = "readings.csv", recordfile = "readings.dat"

sub writetext()
    dim as integer file = freefile
    open textfile for output as #file
    print #file, "station,day,degrees"
    write #file, "Harbour", 1, 14.5
    write #file, "Hill, north", 1, 9.25
    write #file, "Harbour", 2, 16
    write #file, "Hill, north", 2, -99
    write #file, "Harbour", 3, 13.75
    close #file
end sub

' INPUT takes the values apart, quotes and commas included.
function importtext() as integer
    dim as integer source = freefile, count = 0
    if open(textfile for input as #source) <> 0 then return 0
    dim as integer target = freefile
    open recordfile for random as #target len = sizeof(Reading)

    dim as string header, station
    line input #source, header
    while not eof(source)
        dim as Reading entry
        input #source, station, entry.day, entry.degrees
        entry.station = station
        count += 1
        put #target, count, entry
    wend
    close #source, #target
    return count
end function

' A sensor that fails reports -99: the day before has to do.
sub repair()
    dim as integer file = freefile
    dim as Reading entry, earlier
    open recordfile for random as #file len = sizeof(Reading)
    for number as integer = 1 to lof(file) \ sizeof(Reading)
        get #file, number, entry
        if entry.degrees > -90 then continue for
        for before as integer = number - 1 to 1 step -1
            get #file, before, earlier
            if earlier.station = entry.station then exit for
        next
        print "Repaired: "; entry.station; ", day"; entry.day
        entry.degrees = earlier.degrees
        put #file, number, entry
    next
    close #file
end sub

sub report()
    dim as integer file = freefile
    open recordfile for binary access read as #file
    dim as Reading entries(1 to lof(file) \ sizeof(Reading))
    get #file, , entries()
    close #file

    dim as double sum
    for i as integer = 1 to ubound(entries)
        print using "\          \  day #  ###.## C"; entries(i).station; entries(i).day; entries(i).degrees
        sum += entries(i).degrees
    next
    print using "Average:            ###.## C"; sum / ubound(entries)
end sub

writetext()
print importtext(); " readings"
repair()
report()
kill textfile
kill recordfile
