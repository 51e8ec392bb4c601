' The text screen, and what is typed there.
dim as string who, motto
for row as integer = 1 to 30
    print "row"; row
next
input "Name"; who
line input "Motto: ", motto
print who; " says "; motto
print "A key: ";
print getkey; " and then "; len(inkey)
sleep

cls
locate 3, 10
print "placed"; csrlin; pos
view print 5 to 6
for row as integer = 1 to 4
    print "view"; row
next
view print
locate 8, 1
print "It computes without a pause"
dim as double total
do
    total += sqr(total + 1)
loop until inkey = "q"
