' zqc: -lang qb
' RETURN with a label has ended its GOSUB: the next RETURN belongs to the one before.
GOSUB outer
PRINT "main"
END
outer:
    GOSUB inner
    PRINT "never"
inner:
    RETURN elsewhere
elsewhere:
    PRINT "elsewhere"
    RETURN
