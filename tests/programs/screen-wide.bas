' SCREEN finds characters where they are shown, however many bytes each has.
print wchr(233, 8364) & wstr("z"); pos
print "b"
print screen(1, 1); " "; chr(screen(1, 2), screen(1, 3), screen(2, 1))
