' natively: it starts itself
' browser: there are no other programs
' On Windows, a program may end with -1, which is also what EXEC gives for one that could not be started.
if command(1) = "ends" then end -1
if command(1) = "runs" then
    run command(0), "ends"
    print "came back"
    end 0
end if
print exec(command(0), "ends") and 255; err
print exec(command(0), "runs") and 255; err
