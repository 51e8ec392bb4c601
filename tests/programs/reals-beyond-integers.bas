' Reals that no integer holds, and what is no number at all.
#macro whole(T, value)
    scope
        dim as T x = value
        print int(x) = x; fix(x) = x; frac(x) = 0; int(-x) = -x;
    end scope
#endmacro
whole(single, 3e9)
whole(single, 1e19)
whole(double, 3e9)
whole(double, 1e19)
print

#macro compare(T)
    scope
        dim as T zero = 0, one = 1
        dim as T nan = zero / zero
        print nan = one; nan <> one; nan < one; nan > one; nan <= one; nan >= one
        print not(nan = one); not(nan <> one); not(nan < one); not(nan > one); not(nan <= one); not(nan >= one)
        print iif(nan = one, 1, 0); iif(nan <> one, 1, 0); iif(nan < one, 1, 0); iif(nan >= one, 1, 0);
        if nan < one then print " less"; else if nan >= one then print " more"; else print " neither";
        print
    end scope
#endmacro
compare(single)
compare(double)

' Eight values wait for the last one.
dim as double x = 0.5
print using "#.##########"; sin(x) / (cos(x) / (sin(x) / (cos(x) / (sin(x) / (cos(x) / (sin(x) / asin(x)))))))
