' zqc: -lang zqlite -ex
' exit: 40
' stderr: runtime error 40
' An error can be resumed from in its own procedure only.
sub leaves()
    on error goto failed
    error 5
    print "resumed"
    exit sub
failed:
    print err
end sub
sub resumes()
    resume next
end sub
leaves()
resumes()
