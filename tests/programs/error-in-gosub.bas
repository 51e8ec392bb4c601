' zqc: -lang qb -ex
' An error in a routine that another one has called: both find their way back.
on error goto handler
gosub outer
print "end"
end
outer:
print "outer"
gosub inner
print "back in outer"
return
inner:
print "inner"
error 7
print "resumed"
return
handler:
print "error"; err
resume next
