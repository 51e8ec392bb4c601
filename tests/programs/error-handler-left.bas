' zqc: -e
' Without RESUME a program leaves its error handler by GOTO: the handler gets the next errors of PRINT # and WRITE #.
dim as integer tries
on error goto failed
again:
tries += 1
if tries = 1 then print #1, "lost"
if tries = 2 then write #1, "lost"
if tries = 3 then print #1, using "##"; 1
end
failed:
print tries; err
if tries < 3 then goto again
