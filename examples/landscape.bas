' A mountain lake at dusk, drawn into memory and saved as a picture:
' scripts/run examples/landscape.bas lake.bmp
const columns = 320, rows = 200, shore = 140
const pi = 3.14159265

' The same landscape each time: a small random generator of our own
function chance() as double
    static as ulong seed = 2024
    seed = seed * 1664525 + 1013904223
    return (seed shr 8) / &h1000000
end function

sub drawsky()
    for y as integer = 0 to shore
        line (0, y)-(columns - 1, y), rgb(40 + y, 30 + y \ 2, 90 - y \ 4)
    next
    for star as integer = 1 to 40
        pset (int(chance() * columns), int(chance() * 60)), rgb(230, 230, 255)
    next
    circle (230, 70), 18, rgb(255, 236, 190), , , , f
end sub

' A ridge begins as a line, whose middle is moved up or down, and so on with both halves.
sub bend(heights() as double, first as integer, last as integer, amount as double)
    if last - first < 2 then exit sub
    dim as integer middle = (first + last) \ 2
    heights(middle) = (heights(first) + heights(last)) / 2 + (chance() - 0.5) * amount
    bend(heights(), first, middle, amount * 0.55)
    bend(heights(), middle, last, amount * 0.55)
end sub

sub drawridge(west as double, east as double, amount as double, colour as ulong)
    dim as double heights(0 to columns - 1)
    heights(0) = west
    heights(columns - 1) = east
    bend(heights(), 0, columns - 1, amount)
    for x as integer = 0 to columns - 1
        line (x, shore - heights(x))-(x, shore), colour
    next
end sub

' The lake shows the upper half upside down, darker, and shaken by small waves.
sub drawlake()
    for y as integer = shore + 1 to rows - 1
        dim as integer depth = y - shore
        dim as integer shift = 2 * sin(depth * depth * 0.02)
        for x as integer = 0 to columns - 1
            dim as integer source = (x + shift + columns) mod columns
            dim as ulong colour = point(source, shore - depth * 2)
            pset (x, y), rgb((colour shr 16 and 255) * 3 \ 4, (colour shr 8 and 255) * 3 \ 4, (colour and 255) * 3 \ 4 + 20)
        next
    next
end sub

sub drawfir(x as integer, y as integer, size as integer)
    line (x, y)-(x, y - size), rgb(20, 16, 14)
    for branch as integer = 1 to size
        dim as integer reach = branch * 7 / 20 + (branch and 1)
        line (x - reach, y - size + branch)-(x + reach, y - size + branch), rgb(12, 24 + branch, 20)
    next
end sub

' The darker, the more ink: a letter for 5 by 10 pixels
function letters() as string
    const shades = "#%*+=-:. "
    dim as string result
    for top as integer = 0 to rows - 10 step 10
        for x as integer = 0 to columns - 5 step 5
            dim as integer light = 0
            for i as integer = 0 to 49
                dim as ulong colour = point(x + i mod 5, top + i \ 5)
                light += (colour shr 16 and 255) + (colour shr 8 and 255) + (colour and 255)
            next
            dim as integer shade = light \ (50 * 48)
            result &= mid(shades, iif(shade < len(shades), shade + 1, len(shades)), 1)
        next
        result = rtrim(result) & !"\n"
    next
    return result
end function

screenres columns, rows, 32
drawsky()
drawridge(60, 90, 70, rgb(92, 76, 100))
drawridge(30, 20, 60, rgb(58, 50, 72))
drawlake()
for tree as integer = 0 to 6
    drawfir(14 + tree * (28 - tree), rows - 4 - tree * 2, 60 - tree * 7)
next

dim as string file = command(1)
if file = "" then file = "landscape.bmp"
if bsave(file, 0) <> 0 then
    screen 0
    print "cannot write "; file
    end 1
end if

' What the file holds, as far as letters can show it
cls
bload file
dim as string preview = letters()
screen 0
print preview;
print file; " is written."
