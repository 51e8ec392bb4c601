' On a phone: a table, keys for a picture, a finger as the mouse, and the end of a long text.
dim as integer x, y, wheel, buttons
print "Name           Number      Price         Total"
screen 13
do : sleep 10 : loop while inkey = ""
do : getmouse x, y, wheel, buttons : sleep 10 : loop until buttons > 0
screen 0
for row as integer = 1 to 100 : print "row"; row : next
print "The last row"
