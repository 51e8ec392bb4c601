# INPUT in the window: the picture shows what is typed as PRINT shows it again, and where the next character goes.
. "$ROOT/tests/window/window.bash"

setxkbmap de                       # it has a key for each of these characters
start typed <<'PROGRAM'
dim as string text
dim as wstring * 20 wide
screen 13
input "?", text
print "?"; text
line input "?", wide
print "?"; wide
dim as integer differ
for y as integer = 0 to 7
    for x as integer = 0 to 319
        differ += (point(x, y) <> point(x, y + 8)) + (point(x, y + 16) <> point(x, y + 24))
    next
next
sleep
dim as long key = getkey
screen 0
print len(text); text[1]; asc(wide); differ; key
PROGRAM
has_size 640 400
shows ffffff 16 14                  # the cursor
xdotool key B x BackSpace adiaeresis r
shows "000000 ffffff" 16 14 64 14
xdotool key Return
xdotool key odiaeresis Return shift+Tab
ends 0 " 3 132 246 0 4095"

# A long line goes on in the next row, and back; Alt+F4 and the close button, which is the same key, end the program.
start long <<'PROGRAM'
dim as string text
screen 13
locate 25, 1
input "", text
print text
open cons for output as #1
print #1, screen(23, 38); screen(23, 39); screen(23, 40); screen(24, 39); len(text)
input text
print #1, "INPUT has not ended it"
PROGRAM
has_size 640 400
xdotool key --delay 1 $(printf 'a %.0s' {1..42}) BackSpace BackSpace BackSpace BackSpace b Return
xdotool key alt+F4
ends 0 " 97 98 32 98 39"
