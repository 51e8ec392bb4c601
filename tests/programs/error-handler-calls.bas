' zqc: -lang zqlite -ex
' A handler may call a procedure that has errors and a handler of its own: ERR, ERL and RESUME are the first one's again.
sub writelog(fails as integer)
    on local error goto failed
    open cons for output as #1
    close #1
    if fails then open "no/such/file" for output as #1
    exit sub
failed:
    print "log"; err; erl
    resume next
end sub
sub unguarded()
    on error goto 0
end sub

on error goto failed
error 6
print "resumed"; err
end

failed:
writelog(0)
print err; erl
writelog(1)
print err; erl
unguarded()
print err; erl
resume next
