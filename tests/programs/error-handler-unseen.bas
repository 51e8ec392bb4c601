' zqc: -e
' Nothing in the procedure jumps to its handler: only the error further in does.
sub fail()
    error 5
end sub
sub guarded()
    on error goto handler
    dim as integer kept = 42
    fail()
    print "not reached"
    exit sub
handler:
    print "handled"; err; kept
end sub
guarded()
