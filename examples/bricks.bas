' A game: the ball clears the wall, and the paddle keeps it from falling.
'     the mouse, or the left and right keys     move the paddle
'     a click, or Space                         serves the ball
'     Escape                                    ends the game
const wide = 640, high = 480
const columns = 10, rows = 6, brickwide = wide \ columns, brickhigh = 22, walltop = 56
const paddlewide = 96, paddletop = high - 30, radius = 6
const keyspace = 57, keyleft = 75, keyright = 77    ' as MULTIKEY counts

type Ball
    as double x, y, right, down             ' right and down: pixels in a second
    as boolean flies
end type

dim shared as boolean wall(columns - 1, rows - 1)
dim shared as integer bricks, level, points, lives
dim shared as double paddle = wide / 2      ' its middle
dim shared as Ball ball1

sub buildwall()
    for column as integer = 0 to columns - 1
        for row as integer = 0 to rows - 1
            wall(column, row) = true
        next
    next
    bricks = columns * rows
    level += 1
    ball1.flies = false
end sub

sub movepaddle(seconds as double)
    static as long lastmouse = -1
    dim as long mousex, mousey, wheel, buttons
    getmouse mousex, mousey, wheel, buttons
    if mousex >= 0 andalso mousex <> lastmouse then paddle = mousex
    lastmouse = mousex
    if multikey(keyleft) then paddle -= 500 * seconds
    if multikey(keyright) then paddle += 500 * seconds
    if paddle < paddlewide / 2 then paddle = paddlewide / 2
    if paddle > wide - paddlewide / 2 then paddle = wide - paddlewide / 2

    if not ball1.flies then
        ball1.x = paddle
        ball1.y = paddletop - radius
        if buttons > 0 orelse multikey(keyspace) then
            ball1.flies = true
            ball1.right = 120
            ball1.down = -260 - 40 * level
        end if
    end if
end sub

' Is there a brick? It falls out when the ball touches it.
function hits(x as double, y as double) as integer
    if x < 0 orelse x >= wide orelse y < walltop orelse y >= walltop + rows * brickhigh then return false
    dim as integer column = int(x / brickwide), row = int((y - walltop) / brickhigh)
    if not wall(column, row) then return false
    wall(column, row) = false
    bricks -= 1
    points += 10 * (rows - row)
    return true
end function

sub moveball(seconds as double)
    with ball1
        if not .flies then exit sub
        .x += .right * seconds
        if .x < radius orelse .x > wide - radius orelse hits(.x + radius * sgn(.right), .y) then
            .x -= .right * seconds
            .right = -.right
        end if
        .y += .down * seconds
        if .y < radius orelse hits(.x, .y + radius * sgn(.down)) then
            .y -= .down * seconds
            .down = -.down
        elseif .down > 0 andalso .y > paddletop - radius andalso .y < paddletop + radius _
            andalso abs(.x - paddle) < paddlewide / 2 + radius then
            .down = -.down
            .right = 7 * (.x - paddle)          ' the nearer to its end, the flatter
        elseif .y > high + radius then
            .flies = false
            lives -= 1
        end if
    end with
end sub

sub drawbrick(column as integer, row as integer)
    static as const ulong colours(rows - 1) = {&hE4572E, &hF3A712, &hE8D33F, &h76B041, &h2E86AB, &h7F5AA8}
    dim as integer x = column * brickwide, y = walltop + row * brickhigh
    line (x + 2, y + 2)-(x + brickwide - 3, y + brickhigh - 3), colours(row), bf
    line (x + 2, y + 2)-(x + brickwide - 3, y + 2), &hFFFFFF
end sub

sub drawgame()
    screenlock
    line (0, 0)-(wide - 1, high - 1), &h141828, bf
    draw string (12, 14), "Points " & points & "   Level " & level & "   Balls " & lives, &hC8D0E8
    for column as integer = 0 to columns - 1
        for row as integer = 0 to rows - 1
            if wall(column, row) then drawbrick(column, row)
        next
    next
    line (paddle - paddlewide / 2, paddletop)-(paddle + paddlewide / 2, paddletop + 9), &hC8D0E8, bf
    circle (ball1.x, ball1.y), radius, &hFFFFFF, , , , f
    if not ball1.flies then draw string (wide \ 2 - 64, high \ 2), "Click or Space", &hC8D0E8
    screenunlock
end sub

screenres wide, high, 32
dim as string driver, key
screeninfo , , , , , , driver
if driver = "memory" then
    screen 0
    print "Bricks needs a display."
    end
end if
windowtitle "Bricks"

lives = 3
buildwall()
dim as double last = timer
do
    dim as double seconds = timer - last
    last += seconds
    if seconds < 0 orelse seconds > 0.1 then seconds = 0.1      ' midnight, or the window was dragged
    movepaddle(seconds)
    for part as integer = 1 to 4                                ' so small that no brick is jumped over
        moveball(seconds / 4)
    next
    if bricks = 0 then buildwall()
    drawgame()
    screensync
    key = inkey
loop until lives = 0 orelse key = chr(27) orelse key = chr(255) & "k"

screen 0
print "You have"; points; " points."
