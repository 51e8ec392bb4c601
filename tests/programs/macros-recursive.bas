' A macro may call itself through another one until an #IF ends it; what an #IF skips is not judged.
#macro countdown(n)
#if n > 0
    print n;
    again(n - 1)
#endif
#endmacro
#define again(n) countdown(n)
countdown(3)
print

#define LOGX(a) print a
#if 0
LOGX(1, 2)
LOGX(
#endif
#if 1
print 1
#elseif 1
print 2
#else
print 3
#endif
print "end"
