' zqc: -e
' ERR keeps its number while a handler works: until a new ON ERROR, or the end of its procedure.
const missing = "no-such-file", own = "zq-err.tmp"
sub tryopen(path as string)
    on error goto failed
    open path for input as #1
    close #1
    exit sub
failed:
    print "failed"; err
end sub
tryopen missing
open own for output as #1
print err
on error goto h
open missing for input as #2
end 1
h:
close
print err
on error goto 0
kill own
print err
