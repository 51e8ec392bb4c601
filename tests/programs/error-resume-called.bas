' zqc: -lang zqlite -ex
' exit: 40
' stderr: runtime error 40
' A procedure that the handler calls cannot resume in its place.
sub resumes()
    resume next
end sub
on error goto failed
error 5
print "not reached"
end
failed:
print err
resumes()
