// SGN, FIX and FRAC.
#include <math.h>
#include "zq.h"

// Takes the sign, whole part and fraction of numbers, cutting toward 0. A NaN has sign 0, as both
// comparisons fail; -2.5 splits into -2 and -0.5.
int32_t ZQCALL zq_SGNi(int32_t x)        { return (x > 0) - (x < 0); }
int32_t ZQCALL zq_SGNl(int64_t x)        { return (x > 0) - (x < 0); }
int32_t ZQCALL zq_SGNSingle(float x)     { return (x > 0) - (x < 0); }
int32_t ZQCALL zq_SGNDouble(double x)    { return (x > 0) - (x < 0); }
float   ZQCALL zq_FIXSingle(float x)     { return truncf( x ); }
double  ZQCALL zq_FIXDouble(double x)    { return trunc( x ); }
float   ZQCALL zq_FRACf(float x)         { return x - truncf( x ); }
double  ZQCALL zq_FRACd(double x)        { return x - trunc( x ); }
