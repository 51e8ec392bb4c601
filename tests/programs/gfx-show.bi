' Collects what the tests see while a graphics screen is open; it is printed when it has closed.
dim shared report as string

sub note( byval text as string )
    report += text + !"\n"
end sub

' The colours of an area, one character for each pixel.
sub show( byval w as integer, byval h as integer, byval image as any ptr = 0 )
    for y as integer = 0 to h - 1
        dim as string row
        for x as integer = 0 to w - 1
            dim as integer c = point(x, y, image)
            row += mid(".123456789ABCDEF", c + 1, 1)
        next
        note row
    next
end sub

sub finish
    screen 0
    print report;
end sub
