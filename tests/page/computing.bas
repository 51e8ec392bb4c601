' The page shows all that was printed, and lives, although the program never waits.
dim as integer n
for n = 1 to 30
    print "line"; n
next
print "Thinking ...";
do
    n += 1
loop
