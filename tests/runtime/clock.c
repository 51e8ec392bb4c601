// SETDATE refuses days that no month has. This test has a clock of its own: it sets none.
// targets: linux-x86_64
#include <stdio.h>
#include <sys/time.h>
#include "zq.h"

int32_t ZQCALL zq_SetDate(const ZQSTRING *);

int settimeofday(const struct timeval *time, const struct timezone *zone)
{
    (void)time;
    (void)zone;
    return 0;
}

static int failures;

static void expect(int32_t error, const char *date)
{
    if( zq_SetDate( zq_hTempFrom( date, strlen( date ) ) ) != error ) {
        failures++;
        printf( "not %d: %s\n", error, date );
    }
}

int main(void)
{
    expect( ZQ_OK, "02-29-2028" );
    expect( ZQ_ERR_ARGUMENT, "02-29-2027" );
    expect( ZQ_OK, "12/31/99" );
    expect( ZQ_ERR_ARGUMENT, "04-31-2026" );
    return failures != 0;
}
