' Reals are added and multiplied in the order in which they are written: in another one they overflow
' or lose what is small
dim as double big = 1e200, sum = 1e16
print 1e-200 * big * big; big * (big * 1e-200); 1 + (sum - 1e16)
