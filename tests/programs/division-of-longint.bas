' zqc: -exx
' exit: 33
' stderr: runtime error 33 (arithmetic error)
' 32-bit processors have no instruction for it.
sub show(a as longint, b as longint)
    print a \ b; a mod b; culngint(a) \ culngint(b); culngint(a) mod culngint(b)
end sub
show(1000000000007, 10)
show(-1000000000007, 10)
show(1000000000007, -300000000000)
show(-9223372036854775807 - 1, 3)
show(7, -9223372036854775807 - 1)
show(1000000000007, 0)
print "not reached"
